// How much a Chinese sentence sounds like what a discussion has come to: "那就周五", "白色就白色", "还是用旧的吧".
import { anyOf, trimmed } from './chineseWords';
import type { Reading } from './language';

const decided =
  /(?:^|[，,])(?:最后|最终|后来|所以|刚才|已经)?(?:我们|咱们|大家|会议|公司|团队|项目组|班委|双方)?(?:已经|最后|最终|刚才|今天|一致|都)*(?:决定(?!了?(?:着|因素|性))|商定|敲定|拍板|一致同意|达成一致|定下来|确定下来|说好了)|最终(?:决定|方案)是|就这么定|(?:日期|时间|地点|方案|价格|名字|预算)就?定(?:在|于|为)|^(?:那|好|我们|咱们|大家|事情)?就?(?:这么|这样)?[说商]?定了[：:，,](?=.{3})|(?:我们|咱们|大家|公司|团队|项目组|班委|双方)(?:都|也|已经|最后|最终)*同意了?(?=[^的吗了]{4})(?!.*(?:看法|观点|说法|意见))/;
const undecided =
  /^.{0,2}说好了.{0,2}$|同意的话|没(?:有)?(?:决定|定|确定|达成)|未决定|再决定|决定不[了下]|怎么决定|谁来?决定|由.{1,8}决定|取决于|决定于|决定一下|如果|要是|需要决定|要决定|等.{1,12}决定/;

const assent = `(?:${anyOf('好 行 可以 对 嗯 哦 噢 唉 OK 成 这个对 这样 算了 也是 好吧')}+[吧啊的了嘞]*[，、。！ ]+)*`;

/** What follows "那" in remarks and questions, and in what only the speaker does: "那太好了", "那倒是", "那我去". */
const noPlan = anyOf(
  '(?:咱们|我们)?才 (?:就|还|不|都)?(?:是|像|剩|有|差|会|等|说|讲|看|听|走|坐|散|麻烦|好(?!好|几)|放心|奇怪|完蛋|热闹|尴尬|惨|糟|难|谢|别怪|不好|先?[不别]?(?:等|说|看|听|走|坐|过|开始)) 不就 不完 .*呗',
  '[我你您他她它](?!们(?!的)) [太更也倒比真挺没完算得去行] 当然 今天 每 [个些里边样么天年时位次会儿块只种家人] 怎 什 要[是不] 为 哪 谁',
);
/** A verb that somebody won't do, and not "不好" or "不知道". */
const wont = '(?:不(?![是错知会能一行对好太够用要想光贵严就了止过管告])|(?<=先)别)';
const amount =
  '(?<![第周期拜])[一二两三四五六七八九十百千万半\\d]+(?:[块元号点月个张份组层斤枝桌支台家分]|$|[。，])';

const signs: [weight: number, pattern: RegExp][] = [
  // "那七点开门"
  [4, new RegExp(`^${assent}(?:那|所以)(?!${noPlan})[^，。]{2}`)],
  // "那周四", "那就一千八"
  [
    2,
    /那就?(?![说是])[^，]{0,2}(?:[周拜期][一二三四五六日天末]|[\d一二三四五六七八九十百千万]+)[^，]{0,2}[。]?$/,
  ],
  // "那就租", "还是用旧的"
  [3, new RegExp(`^${assent}那?(?:咱们|我们)?(?:就(?!.*那|[一两几\\d])|还是|先|必须|只|都)(?!${noPlan})`)],
  // "行，备一桌"
  [
    3,
    /^(?:好|行|可以|OK|对|做|换|这样|这个对)[吧啊]?[，！](?![^，]*(?:我|也|有|是|说|了[，。]|谢|忙|活))[^，]{2}/,
  ],
  // "白色就白色"
  [10, /(?:^|，)(?![今明后]天)([\p{L}\d]{1,6})就\1(?:吧|呗|了|啊)?(?=[，。！]|$)/u],
  // "以后都写十五天"
  [4, /以后(?!再|[，。]|怎)|往后|一律|从.{1,6}(?:起|开始)|谁[也都](?:别|不[许准])|最多.*，|必须/],
  [3, /^(?:所以)?(?:今年|这次|这回)/],
  // "先不换", "蜘蛛不打"
  [3, new RegExp(`(?:^|，|就|先|都|后面|年|也)${wont}|^[^，我你他有是]{1,8}${wont}[^，]{1,4}[，。]`)],
  // "不租了"
  [2, /不[^，。是就]{1,5}了(?:[，。吧]|$)/],
  // "提前一小时，一点到四点"
  [4, /^[^，]{0,4}(?:提前|推迟|顺延|改[到成在]|挪到|往后[推挪延])/],
  [3, /留着|照旧|平时还是|，先(?![开说看])|改|换成|放(?!假|学)|砍|停用|涨|按|做到|推(?!销)|归/],
  [1, new RegExp(`剩下?|别的|其他|平时|都|全|各|${amount}`)],
];

const doubts: [weight: number, pattern: RegExp][] = [
  [3, /^(?!.*那(?:就|[\d一二三四五六七八九十周礼星]))[^，]*$/],
  [20, /[？?…]$/],
  [4, /谁(?![都也]|.*谁|[^，]{0,2}$)|什么|怎么|哪|多少|[吗呢]|为啥|干嘛/],
  // Over already: "砸都砸了"
  [
    2,
    /昨|上[次周回个礼]|[去前]年|刚|当时|以前|已经|后来|那天|小时候|原来|(?<![不就][^，]{1,5}|太多)[过了](?!来|去)/,
  ],
  [1, /[我你您他她它](?!们)|人家|他们/],
  [3, /^(?:[^，]{1,5}，)*(?:今年|以后)?[我你您](?!们|看)/],
  // Opinions and guesses
  [
    2,
    /[！!]|太(?!多了，)|很|真|挺|觉得|知道|怕|想|像|喜欢|可能|好像|估计|应该|大概|反正|起码|又|更|算过|说|死|一下|肯定|确实|得.*[吧来]/,
  ],
  // How the meeting goes on
  [3, /省事|划算|亏|值得|方便|不够|不了/],
  [2, /忙|活|散|开始吧|下一个|最后一|对了|说到|坐|吵|走|休息|谢/],
  [2, /(?<!还|但|可)是|有(?!空)|没|够|[能会]/],
  [2, /^.{30,}$/],
];

const sumOf = (all: typeof signs, text: string) =>
  all.reduce((sum, [weight, pattern]) => sum + (pattern.test(text) ? weight : 0), 0);

export function soundsDecided(text: string): number {
  const plan = sumOf(signs, text);
  // "九十八" alone is as often an answer.
  return plan > 1 ? plan - sumOf(doubts, text) : -10;
}

export function readDecision(words: string): Reading | undefined {
  if (!decided.test(words) || undecided.test(words)) return undefined;
  const because = /[，,]?(?:因为|主要是因为|原因是)(.+)$/su.exec(words);
  const hasReason = because !== null && because.index > 4;
  return {
    does: 'decide',
    decision: hasReason ? words.slice(0, because.index) : words,
    reason: hasReason ? trimmed(because[1] ?? '') : '',
  };
}

const enoughForAnOffer = 4;

/** "那就周五？" waits for a yes, and so does "那就周五" between people who can't be told apart. */
export function readProposal(text: string): Reading | undefined {
  const isOffer = soundsDecided(text.replace(/[？?]$/, '')) >= enoughForAnOffer;
  return isOffer ? { does: 'propose', as: 'offer' } : undefined;
}
