// The invented person whose memory the demonstration shows.
import {
  CircleUserRound,
  Clock3,
  MessageCircle,
  MicVocal,
  Sparkles,
  SquareCheck,
  Target,
  UsersRound,
  type LucideIcon,
} from 'lucide-react';

/**
 * All three are texts that are shown as they are.
 */
interface DemoThought {
  /**
   * Also the React key in the list and in the river, so it must be unique within its topic.
   */
  headline: string;
  /**
   * Written out for display and never parsed, so the order of thoughts is that of the array and
   * not of the dates.
   */
  date: string;
  content: string;
}

export interface DemoTopic {
  name: string;
  /** 0 to 100; a topic that has only begun has none. */
  score: number;
  /** In so many records. */
  mentions: number;
  /** Its place in the river, from the top. */
  lane: number;
  /**
   * May be empty: the river then draws no dots for the topic, and the list shows a note in their
   * place.
   */
  thoughts: readonly DemoThought[];
}

/**
 * The order matters, as the final map makes each position the lane: the fourth topic gets lane 3
 * and a base height of 112 + 3 · 48 = 256. Moving a topic therefore moves its stream, and may
 * change the one the page starts with. Names serve as keys and must differ. The spread in
 * streamPath is centred on 2.5, the middle of lanes 0 to 5, so it is balanced for exactly six
 * topics.
 */
export const topics: readonly DemoTopic[] = [
  {
    name: '徒步与地图',
    score: 78,
    mentions: 14,
    thoughts: [
      {
        headline: '迷路多半从一个小岔口开始',
        date: '6月3日',
        content:
          '真正走错的那一步很少让人不安，往往要过二十分钟才发现。地图应该在岔口说话，而不是在走错以后。',
      },
      {
        headline: '下山的路要留给白天',
        date: '5月24日',
        content: '每次都低估下山的时间。以后出发前先算回程，再决定要不要登顶。',
      },
    ],
  },
  {
    name: '把话说清楚',
    score: 92,
    mentions: 23,
    thoughts: [
      {
        headline: '先说结论，再说犹豫',
        date: '6月16日',
        content: '犹豫不是坏事，但放在前面，听的人会以为没有结论。把决定放在第一句，理由和担心跟在后面。',
      },
      {
        headline: '会议结束前复述一遍',
        date: '6月9日',
        content: '用一分钟把谁做什么、什么时候做完念出来。三次会议里有两次，念到一半就有人更正。',
      },
      {
        headline: '沉默也可以是回答',
        date: '5月30日',
        content: '对方停下来的时候不急着补话。多等三秒，常常会听到真正想说的那一句。',
      },
    ],
  },
  {
    name: '团队的节奏',
    score: 64,
    mentions: 9,
    thoughts: [
      {
        headline: '星期三下午不开会',
        date: '6月11日',
        content: '试了一个月，那个下午写完的东西比其他两天加起来还多。想把它变成固定的约定。',
      },
    ],
  },
  { name: '学着写作', score: 0, mentions: 0, thoughts: [] },
  { name: '家里的厨房', score: 0, mentions: 0, thoughts: [] },
  { name: '安静与声音', score: 0, mentions: 0, thoughts: [] },
].map((topic, lane) => ({ ...topic, lane }));

/**
 * The counts are one written sentence and not calculated. Its 6 topics match the length of topics
 * and its 38 facts the count in modes, so a change to either has to be made here too.
 */
export const identity = {
  number: '27',
  selfDescription: '一边走路一边想事情，说出来才算想清楚。',
  counts: '38 条事实 · 6 个主题 · 仅自己可见',
};

/**
 * Later than the date of every thought above, the last of which is 6月16日.
 */
export const today = '6月18日 · 星期四';

/**
 * Labels are keys and accessible names at once, and the sidebar looks for 画像 among them.
 */
export const navigation: readonly { label: string; Icon: LucideIcon }[] = [
  { label: '记录', Icon: MicVocal },
  { label: '时间轴', Icon: Clock3 },
  { label: '对话', Icon: MessageCircle },
  { label: '画像', Icon: CircleUserRound },
];

/**
 * A new mode needs an entry in panels, which the Record type there enforces. Nothing enforces one
 * in modes, and without it the mode would have no button.
 */
export type DemoMode = 'thoughts' | 'facts' | 'goals' | 'people' | 'todos';

/**
 * The order is that of the buttons. The counts are numbers of their own and not the lengths of the
 * panels: facts says 38 while its panel lists three.
 */
export const modes: readonly { id: DemoMode; label: string; Icon: LucideIcon; count?: number }[] = [
  { id: 'thoughts', label: '想法', Icon: Sparkles },
  { id: 'facts', label: '事实', Icon: CircleUserRound, count: 38 },
  { id: 'goals', label: '目标', Icon: Target, count: 3 },
  { id: 'people', label: '重要的人', Icon: UsersRound, count: 12 },
  { id: 'todos', label: '待办', Icon: SquareCheck, count: 5 },
];

interface DemoPanel {
  title: string;
  lead: string;
  /**
   * Each text is its own React key, so no two in a panel may be the same; the position gives the
   * number in front.
   */
  items: readonly string[];
}

/**
 * Leaves out thoughts, which the page shows as the river and its list instead of a panel.
 */
export const panels: Record<Exclude<DemoMode, 'thoughts'>, DemoPanel> = {
  facts: {
    title: '关于自己的事实',
    lead: '只留下自己说过、并且反复出现的那些。',
    items: ['住在山脚下的小城，每天走路上班', '早上七点到九点最能专心', '不喝咖啡，出门带一壶乌龙茶'],
  },
  goals: {
    title: '正在靠近的目标',
    lead: '从说过的话里看见进度，而不是从表格里。',
    items: [
      '今年走完五百公里山路，已经走了三百六十二',
      '每周留一个没有屏幕的晚上',
      '秋天之前写完那篇关于雾的文章',
    ],
  },
  people: {
    title: '常常提到的人',
    lead: '名字背后，是一起做过的事和答应过的话。',
    items: ['林溪，同事，一起画雾天的路标', '外婆，每个星期天下午通电话'],
  },
  todos: {
    title: '答应过的事',
    lead: '说出口的承诺，会自己走到这里来。',
    items: ['星期五之前把新路标的草图发给林溪', '给外婆寄一张山顶的照片', '预订七月去海边的火车票'],
  },
};
