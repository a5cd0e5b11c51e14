// What a Chinese sentence settles or puts forward: "那就周五", "白色就白色", "还是用旧的吧".
import { errand, past } from './chineseTasks';
import { anyOf, trimmed } from './chineseWords';
import type { Reading } from './language';

const decided =
  /(?:^|[，,])(?:最后|最终|后来|所以|刚才|已经)?(?:我们|咱们|大家|会议|公司|团队|项目组|班委|双方)?(?:已经|最后|最终|刚才|今天|一致|都)*(?:决定(?!了?(?:着|因素|性))|商定|敲定|拍板|一致同意|达成一致|定下来|确定下来|说好了)|最终(?:决定|方案)是|就这么定|(?:日期|时间|地点|方案|价格|名字|预算)就?定(?:在|于|为)/;
const undecided =
  /^.{0,2}说好了.{0,2}$|没(?:有)?(?:决定|定|确定|达成)|未决定|再决定|决定不[了下]|怎么决定|谁来?决定|由.{1,8}决定|取决于|决定于|决定一下|如果|要是|需要决定|要决定|等.{1,12}决定/;

const start = '(?:^|[，,])';
const end = '(?:[，,。！!]|$)';
const clause = '[^，,。]';

function anyPattern(...patterns: string[]): RegExp {
  return new RegExp(patterns.join('|'), 'u');
}

/** Whoever gives in says it about anything; about a day it only answers "后天行不行？". */
const givesIn = anyPattern(
  // "白色就白色"
  `${start}(?![今明后]天)([\\p{L}\\d]{2,6})就\\1(?:吧|呗|了|啊)?(?=${end})`,
  // "涨就涨吧"
  `${start}(\\p{Script=Han})就\\2[吧呗](?=${end})`,
);

/** A verb that somebody won't do, and not "不好" or "做不完". */
const wont = '不(?![贵好对错行够会能一知然过同太怎少多大小远近急难容上下到着了住清起及得动完掉出开让])';

/** Says what holds from now on. */
const rule = anyPattern(
  `${start}(?:以后|往后|今后|从今(?:天|往后)|从(?:下|这).{1,6}(?:起|开始))(?!再说|每一|还|会|怎么|可能|.*这[么样]).{3,}`,
  '一律|(?:今年|以后|往后)都?(?:必须|只能|不许|不准)',
  // "今年不摆"
  `${start}(?:今年|这次|这回)[就都]?${wont}`,
  // "里面就不挂了"
  `^[^我你您他她]*就${wont}.{1,3}了${end}`,
  // "先停用", "先别答应", and not "先别急"
  '^先[别不]?(?![别不说走急动看忙吵闹哭笑管提听讲等坐吃喝去开来弹])',
  '^咱们(?:不(?!知|是|会|能|太|怎)|只(?!有|剩)|先|就(?![是一两三四五六七八九十几])|还是)',
);

/** "那请吧", and not "那行吧" or the guess "那得排队吧" */
const namedPlan = `(?![行好对你是得说来走算]|可能|应该)${clause}{1,6}吧(?=${end})`;
/** "好，那就…", "算了，…": the end of a discussion. */
const concludes = anyPattern(
  `^(?:${clause}{1,4}[，,。 ]+|好|行|嗯|对)*(?:那么?(?:${namedPlan}|必须|就(?![是像会])|先|还是|往|定|留|放|用|按|别|干脆|咱们|我们|不(?=.{1,3}了)|${errand})|所以(?:我们|咱们)|算了[，,])`,
);

/** What somebody would like: it waits for a yes. */
const offers = anyPattern(
  // "修吧，不修更亏"
  '^(?![对行好是去说来走算看问])\\p{Script=Han}吧[，,。]',
  `^(?:那|那么)?(?:我们|咱们)?(?:要不|不如|干脆|就(?![是像会剩这一两三四五六七八九十几])|先(?!说|看|听|讲|走)|还是|我?建议|我提议|我看就?).{3,}$`,
  `^我觉得(?:应该|可以|还是|${errand}).{3,}$`,
  // "我想着十月办"
  '^我想(?:着|把|换|改)(?!.*(?:来着|没|了[，,。]))',
  // "五块一本吧", and not the guess "得排队吧"
  `${start}(?!${clause}*(?:得|是|该|会|没|可能|大概|估计|知道|有点|还行|不错))${clause}{2,}(?<!对|行|好|好了|可以)[吧呗]${end}`,
);
/** The same, where nothing else fits the sentence. */
const offersAtTheEnd = anyPattern(
  // "找个近的就行"
  `^[^我你您他她]{2,}(?:就行了?|就好|得了|就够了?)${end}`,
  // "贵一点可以，先换过去"
  '[，,](?:先(?![说看听讲走去别开])|那?就(?![是像会剩这算])|还是|干脆|改成)',
  // "剩下的咱们三个平摊"
  '^(?!.*(?:他们|人家)).*[，,][^，,是]{0,4}(?:咱们|我们)(?!一共|已经|现在)[^，,了是有没]{2,}(?<!的)$',
  // "最晚周四"
  '^最[晚迟早多少](?!的)',
  '^(?:要是|如果).{1,12}就(?:推|取消|改|换|不)',
);
const asksForConsent = anyPattern(
  // "两百可以吗？", "两百四，行不行？"
  '^(?!.*[有能你您]).{4,}(?:(?:没问题|可以|行|好|同意)(?:吧|吗|不)|行不行|好不好|怎么样)[？?]$',
  // "唱两首，你们看呢？"
  '^.{4,}[，,]你们(?:看|觉得)?(?:呢|怎么样)[？?]$',
  // "让他来帮一天？"
  `${start}让[他她]${clause}{3,}[？?]$`,
);
/** "要不要再办一期？" asks, and "来不来不要紧" doesn't care: neither offers anything. */
const asksWhether = /(\p{Script=Han})[不没]\1/u;

const partOfDay = '[周期拜][一二三四五六日天末](?=[上中下晚早])';
const amount =
  '(?<![周期拜第])[一二两三四五六七八九十百千万半]+(?:[块元号点月个周天折人张份家万千百页次遍种位组班层间瓶斤]|$|[。，,])';
/** A plan in few words, which settles a question that is open. */
const shortPlan = anyPattern(
  // "不摆", "还是三十"
  `^(?:今年|这次|这回|咱们|我们|以后)?都?(?:${wont}|别(?![，,。])|先|就|只|光|还是|留|改|换(?!季)|推(?!送|荐)|定(?!价|时|期)|按(?!时)|放(?!假|心|学)|用(?!户))`,
  // "蜘蛛不打", "名字留着"
  `^${clause}{1,12}(?:(?<!也)${wont}|别|(?<!得)先|留着|改[成到]|换成|推到|放到|定在|归|(?<!也)算)`,
  // "黑的，鞋随便"
  `^(?![真好是有对别会目挺]|(\\p{Script=Han})\\1)${clause}{1,3}的[，,。]`,
  // "钱从班费里出"
  `^${clause}{1,10}从${clause}{2,12}(?:出|走|扣)`,
);
/** "两百", "周五上午十点": as often a remark as a plan. */
const namedAmount = new RegExp(
  `^(?=.{1,24}$)(?!.*了。?$)${clause}{0,8}?(?:\\d|${partOfDay}|${amount})${clause}{0,4}(?:$|[，,。？])`,
);
/** "一天一千二", "一个人四十": mostly what something costs. */
const rate = new RegExp(`(?:一|每)(?![百千万点号月])\\p{Script=Han}{1,3}?${amount}`, 'u');
/** Tells how things are, were or may be, or what somebody does. */
const tells = new RegExp(
  anyOf(
    '(?<!从)我(?!们) [你您他她它谁] 说 觉得 知道 怎么 什么 有 没 [了过着](?!$|[。！!])',
    '好像 可能 应该 大概 大约 差不多 一共 最快 的话 昨 上次 上周 上礼拜 去年 当时 刚 还在 现在',
    '等于 太 贵(?!的) 高 低 涨 跌 更 剩 够 不到 不行 就[几一两二三四五六七八九十\\d] 个里 多个 几个',
  ),
);
const is = /(?<![还但可])是/;
/** How things usually go, or went once: "天天早上六点到", and not "每天发一次吧". */
const story = new RegExp(
  `^(?!以后|往后|今后|从|要不|不如|我?建议|还是|改|.*吧${end})${clause}{0,8}${anyOf('天天 每天 平时 平常 一般 经常 老是 总是 回回 每[次回] (?:上[回次]|[去前]年|那[年次回])(?!的|那)')}`,
);
/** "那就来不及了", "那咱们才九个人": what follows from something, and no plan. */
const onlyFollows = new RegExp(
  `^(?:${clause}{1,4}[，,])?(?:那么?|所以)(?:就|咱们|我们|先)*${anyOf('[好行对完][了。啊] 不就 麻烦 糟 惨 晚了 难 才 没 来不及 有 太 更(?![换新改]) \\p{Script=Han}不(?:够|住|起|齐|动|过来|完|了)')}`,
  'u',
);
/** "三万，我这儿人手不够，扛不住" */
const objects =
  /不够|[来赶]不及|(?![先都就也还])\p{Script=Han}不(?:住|起|齐|动|过来)|[呢嘛]。?$|得[^，,]{1,12}吧。?$|谁|多少|什么|怎么|能[^，,]{1,3}几|能[^，,]{0,12}啊。?$/u;
/** "三块二，去年才一块八" */
const compares =
  /[！!]$|[去前]年|上[次回]|我这|[有没]空|才|(?:都|[^，,]要)[\d一二两三四五六七八九十百千万]|^[^，,]*(?:[挺很]好|合适)/;
/** How the meeting goes on is no decision. */
const onlyProcess = new RegExp(
  anyOf(
    '不等 开始吧 继续吧 说吧 讲吧 来吧 先这样 就这样[，,。] 这样吧 讲到这 到这里 往下 下一个 下一项 休息(?!室|区|日) 下课 散会 讨论 自我介绍 坐吧 看情况 到时候再 放一放 先说 先看 先讲 看一下 说一下 讲一下 听一下',
  ),
);
const asksOpenly = /谁|什么|怎么|哪|多少|几|吗|呢|为/;
const longestOfferedChoice = 12;

/** "那就周五？", "两点？" */
export function readOffer(text: string, words: string): Reading | undefined {
  if (asksForConsent.test(words)) return { does: 'propose', as: 'offer' };
  if (asksWhether.test(words)) return undefined;
  if (concludes.test(text) && !asksOpenly.test(words)) return { does: 'propose', as: 'offer' };
  return isShortPlan(words) && words.length < longestOfferedChoice
    ? { does: 'propose', as: 'choice' }
    : undefined;
}

export function readDecision(words: string): Reading | undefined {
  if (!givesIn.test(words) && (!decided.test(words) || undecided.test(words))) return undefined;
  const because = /[，,]?(?:因为|主要是因为|原因是)(.+)$/su.exec(words);
  const hasReason = because !== null && because.index > 4;
  return {
    does: 'decide',
    decision: hasReason ? words.slice(0, because.index) : words,
    reason: hasReason ? trimmed(because[1] ?? '') : '',
  };
}

/** `text` is the sentence with the "好，那" that leads into it. */
export function readProposal(text: string, all: string): Reading | undefined {
  // "五个点太多，三个点吧": what is too much is over.
  const words = all.replace(/^(?!.*(?:是|呢。?$))[^，,]{1,10}太[^，,]{1,3}[，,](?=.{3})/, '');
  // "八千……" is still being thought about.
  if (/(?:…|嘛。?)$|^别.{1,2}[。！!]$/.test(words)) return undefined;
  if (rule.test(words)) return { does: 'propose', as: 'conclusion' };
  if (onlyProcess.test(words) || onlyFollows.test(text)) return undefined;
  // "那就买呗" leaves it to the others.
  if (/呗[。！!]?$/.test(words)) return { does: 'propose', as: 'offer' };
  if (concludes.test(text) || (/^(?:.{1,4}[，,])?那/.test(text) && isShortPlan(words)))
    return { does: 'propose', as: 'conclusion' };
  if (story.test(words)) return undefined;
  if (offers.test(words)) return { does: 'propose', as: 'offer' };
  if (isShortPlan(words)) return { does: 'propose', as: rate.test(words) ? 'offer' : 'choice' };
  return offersAtTheEnd.test(words) ? { does: 'propose', as: 'offer' } : undefined;
}

function isShortPlan(words: string): boolean {
  const [first = ''] = words.split(/[，,；;。]/);
  const isRemark =
    [objects, asksWhether, is].some((pattern) => pattern.test(words)) ||
    [past, tells].some((pattern) => pattern.test(first));
  if (isRemark) return false;
  return shortPlan.test(words) || (namedAmount.test(words) && !compares.test(words));
}
