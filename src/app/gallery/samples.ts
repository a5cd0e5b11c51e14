// What people write and say, for the specimens: in Chinese, and in English for every other interface language.
const english = {
  title: 'Product weekly: launch plan and open risks',
  lead: 'The team settled the order of the launch, and left two questions for Thursday.',
  paragraph:
    'We agreed to ship the mobile build first. Mara will confirm the store review times, and the translations follow a week later.',
  name: 'Mara Lindqvist',
  hint: 'Record a meeting, and its minutes will appear here while people still speak.',
  markdown: `## Decisions

The **mobile build** goes first; see the [schedule](https://example.com/schedule).

- Store review takes *three to five* days
- Translations follow one week later
  - Japanese and Korean together

1. Freeze texts on Friday
2. Tag the release with \`v2.4.0\`

> Nobody should hear about this from the release notes.

| Topic | Owner | Due |
|---|---|---|
| Store review | Mara | 4 March |
| Translations | Jun | 11 March |`,
};

const chinese: typeof english = {
  title: '产品周会：发布计划与未决风险',
  lead: '团队确定了发布顺序，两个问题留到周四再议。',
  paragraph:
    '先发布移动端版本。林晓负责确认应用商店的审核周期，多语言版本在一周后跟进；“灰度”范围由周四的会议决定。',
  name: '林晓',
  hint: '录下一场会议，纪要会在大家说话时就出现在这里。',
  markdown: `## 决定

**移动端版本**优先发布，见[日程](https://example.com/schedule)。

- 应用商店审核需要*三到五*天
- 多语言版本一周后跟进
  - 日语与韩语同时上线

1. 周五冻结文案
2. 以 \`v2.4.0\` 标记发布

> 不要让任何人从更新日志里才知道这件事。

| 议题 | 负责人 | 截止 |
|---|---|---|
| 商店审核 | 林晓 | 3 月 4 日 |
| 多语言 | 周然 | 3 月 11 日 |`,
};

export function samplesFor(language: string): typeof english {
  return language.startsWith('zh') ? chinese : english;
}
