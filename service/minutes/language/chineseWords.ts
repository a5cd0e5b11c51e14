// Which words of a Chinese sentence tell what it is about.
import type { Sort, Word } from './language';

const stopWords = new Set(
  `我们 你们 他们 她们 它们 咱们 大家 同学 同学们 老师 自己 这个 那个 这些 那些 这样 那样 这里 那里 这边 那边 这种 那种 什么 怎么 怎么样 为什么 哪里 哪个 多少
  一个 一些 一点 一下 一起 一定 一样 一直 一般 两个 几个 每个 第一 第二 第三 首先 其次 最后 然后 接下来 下面 上面 里面 前面 后面 之前 之后 以前 以后 现在 刚才 今天 明天 昨天 后天 今年 去年 明年
  时候 有时候 时间 已经 正在 还是 还有 或者 但是 可是 不过 所以 因为 因此 如果 虽然 就是 也就是 就是说 也就是说 比如 比如说 其实 当然 可能 应该 可以 需要 能够 必须 不能 不会 不是 没有 不要 不用 不同
  知道 觉得 认为 希望 想要 看到 看看 说说 讲讲 讨论 讲 说 问题 事情 东西 情况 方面 部分 内容 地方 开始 结束 继续 进行 出来 出去 起来 下来 过来 过去 非常 特别 比较 真的 主要 重要 很多 许多 大概 大约 左右
  一周 两周 第一周 第二周 谢谢 好的 没错 没问题 可以的 对吧 是吧 嗯嗯 周一 周二 周三 周四 周五 周六 周日 星期 下周 上周 本周 这周 月底 早上 上午 下午 晚上 上课 下课 每天 每年 真正 经常 容易 总结 记住 大家好 用来 位置 同一个 越来越 合起来 倍多 问题是
  同意 不同意 由于 关于 对于 根据 通过 为了 以及 而且 并且 只有 只要 只是 都是 才能 不太 相当 完全 具体 正好 相反 这么 那么 多么 如何 是否 等等 等一下 那就 反正 就算 我去 你去 干脆 一面 造成 产生 出现 不变 不了 往后推 形成 得到 使用 利用 变成`.split(
    /\s+/,
  ),
);
const particles = new Set(
  '的了是在我你他她它们和与跟就都而及着或也很到说要去会有这那不上下里个吗呢吧啊呀哦嗯呃哈嘛啦被把给让从对向比为以于之其所但又再还只才更最太没别多少大小好来看想做用能可得过起出后前中间些每各该此等并且如若因由叫讲问请先另外第一二三四五六七八九十两几点次年月日号天周张条块页倍对开买卖搬送拿找带改换修贴租借回刚挺真帮替',
);

const segmenter = new Intl.Segmenter('zh', { granularity: 'word' });

export function contentWords(text: string): Word[] {
  const words: Word[] = [];
  let end = -1;
  let lone = '';
  let loneStart = 0;
  const add = (shown: string, start: number) => {
    const key = shown.toLowerCase();
    if (!stopWords.has(key)) {
      words.push({ key, shown, isThing: true, joined: start === end });
      end = start + shown.length;
    }
  };
  // The segmenter takes words that it doesn't know apart: two lone characters side by side are one word, and a single one
  // ends the word before it, as in 服务器 and 护林员.
  const addLone = () => {
    const last = words.at(-1);
    if (lone.length > 1) add(lone, loneStart);
    else if (lone && last?.shown.length === 2 && loneStart === end) {
      last.shown += lone;
      last.key += lone;
      end += 1;
    }
    lone = '';
  };
  for (const { segment, index, isWordLike } of segmenter.segment(text)) {
    const isLone = segment.length === 1 && /\p{Script=Han}/u.test(segment) && !particles.has(segment);
    if (isLone) {
      if (!lone) loneStart = index;
      lone += segment;
      if (lone.length === 2) addLone();
      continue;
    }
    addLone();
    if (isWordLike && segment.length > 1 && !/^[\d.一二三四五六七八九十]+[月号点]?$/.test(segment))
      add(segment, index);
  }
  addLone();
  return words;
}

/** A pattern that fits any of the patterns that stand there with spaces between them. */
export function anyOf(...lists: string[]): string {
  return `(?:${lists.join(' ').split(' ').join('|')})`;
}

export function trimmed(text: string): string {
  return text.replace(/^[，,、：:\s]+|[。！!，,；;\s]+$/g, '');
}

const numeral = '[一二两三四五六七八九十百千万]';
const number = `(?:\\d+|${numeral}+)`;
const choice = new RegExp(
  [
    // "从八月一号开始" adds to a day, and takes no day's place.
    `(?<day>(?:(?:周|星期|礼拜)[一二三四五六日天]|[今明后]天|${number}号|${number}月(?!${number}号))(?!起|开始))`,
    `(?<time>${number}点半?)`,
    // "一百三十八" and "七百五" are prices too, "千万别" and "万一" are none.
    `${number}[块元折天次]|(?!千万(?!块|元)|万一|十分)${numeral}*[十百千万]${numeral}*|\\d{2,}`,
  ].join('|'),
  'g',
);

export function choicesIn(text: string): Map<string, Sort> {
  return new Map(
    [...text.matchAll(choice)].map(({ 0: value, groups }) => [
      // People name one day in several ways: "礼拜天", "二十二、二十三号".
      value
        .replace(/^(?:星期|礼拜)/, '周')
        .replace('周天', '周日')
        .replace(/号$/, ''),
      groups?.day ? 'day' : groups?.time ? 'time' : 'amount',
    ]),
  );
}

/** What can be chosen among: also "十五天", and whether to do it, as in "不摆". */
export function valuesIn(text: string): string[] {
  const verbs = text.match(/[不先要](?![是要用能会])\p{Script=Han}/gu) ?? [];
  return [...new Set([...contentWords(text).map(({ key }) => key), ...choicesIn(text).keys(), ...verbs])];
}
