// Who takes on what in a Chinese sentence: "我明天发", "页面我改", "小李你去问一下".
import { findChineseDates } from './chineseDates';
import { anyOf, contentWords, trimmed } from './chineseWords';
import type { NameLookup, Owner, Reading } from './language';

/**
 * anyOf splits these lists at spaces, so no single pattern in them may contain one.
 */
const errand = anyOf(
  '发 写 整理 准备 联系 确认 更新 修 检查 测试 安排 预[约定] 提[交前上] 画(?!画) 做 跟进 处理 打(?!算|字) 统计 汇总 订 买 通知 组织 对接 上线 部署 补 完成 出[一个] 查 收(?![到回获]) 交 带 设计 申请 采购 邀请 约 报 翻 读完 上传 下[载单] 寄 付 催 协调 落实 办 拉 建 搭 填 签 背 [预复调]习',
  '给 告诉 跟 和 找 把 问 打听 试 教 洗 送 接(?!下来|着|个?电话) 取 搬 扔 换(?!个?(?:房间|位子)) 租 借 弄 改 贴 拍 剪 拿 切 调(?!休) 装 拆 挂 挑 录 挪 盯 核 叫 让 列 重新 抄 加(?!班) 说(?:一声|清) 顶 陪 量 抬 扫 炸 清(?!明|楚) 排 请(?!假) 登记 存 印 端 盖 转(?!身) 赔',
);

const day = anyOf(
  '(?:这|下下?)个?(?:周|星期|礼拜)[一二三四五六日天末]? (?:周|星期|礼拜)[一二三四五六日天末] [今明后]天 [今明]晚 [\\d一二三四五六七八九十]+[月号日] 月底 [上中下]旬 这[两几]天 早上 上午 中午 下午 晚上 周末',
);
const soon = `(?:${day}(?:之?前)?|${anyOf('回头 晚点儿? 等下 等会儿? 一会儿? 待会儿? 马上 这就 尽快 立刻 回[去家] 有空 抽空 下了?班 [^，]{1,6}(?:之前|以前|之后|以后)')})`;
/**
 * Repeats freely and may match nothing, so leadsToVerb fits any text; callers look at the length
 * or emptiness of what it matched.
 */
const beforeVerb = `(?:${soon}|${anyOf('来(?!不|了) 去(?!年|过) 负责 会 得 要 记得 就 先 再 也 都 还 那(?![儿边里个]) 自己 亲自 可以 能 应该 必须 需要 当然 统一 单独 直接 上网 帮忙 帮我们? 麻烦')})*`;
const leadsToVerb = new RegExp(`^${beforeVerb}`);
const whoAndWhen = new RegExp(`[我你您](?:${beforeVerb})?|^${beforeVerb}`);
const hasSoon = new RegExp(soon);

/**
 * The lookaheads let "上周的报告" through: something from last week can still be worked on.
 */
const longAgo =
  /昨|上(?:[次周回]|个?[月礼])(?!的|那)|[去前]年(?!的|那)|刚|当时|已经|后来|那[天次]|小时候|本来|原来/;

/** What somebody does or is told to do, from the word behind "我" or "你" up to the comma: the more it has of a promise, the surer it is one. */
const signs: [weight: number, pattern: RegExp][] = [
  [3, new RegExp(`^${beforeVerb}${errand}`)],
  [3, new RegExp(`^${beforeVerb}(?:来|去|负责)`)],
  [1, /跟.+[说讲谈]|^会(?:把|给|跟|在)/],
  // "去仓库拿"
  [2, new RegExp(`^[^，]{0,4}去[^，]{2,}${errand}`)],
  [
    2,
    /一下|(\p{Script=Han})\1(?!多)|[一几两二三四五六七八九十]+[个份张遍次趟声本条箱块盒瓶只]|\p{Script=Han}个/u,
  ],
  [2, /[给发拉][你您]|告诉[你我大]|给(?:我|大家)|发.*群里|抄送/],
  [1, /让[他她]|叫人/],
  [
    -4,
    new RegExp(
      `^(?:${soon}|${anyOf('也 就 都 真 还 最 再 有点 可 要 得')})*${anyOf(
        '[不没别有是在像] 觉 想(?!办法) 怕 知道 认 以为 算 看(?!看[^…。]) 听 喜欢 同意 当 意思 推荐 建议 商量 考虑 收回 尽[快量] 吃 睡 补个?觉 考 陪(?:孩子|老[婆公]|[爸妈]|家人|女|儿|男) 请假 上课 开会(?!的?时) 出差 回老?家 走',
      )}`,
    ),
  ],
  // Over before the meeting is.
  [
    -9,
    /汇报|谢|磕头|跟我(?:老[公婆]|爸|妈)|[报念说讲]一下(?!清)|吃[完掉光]|给(?:大家|你们)(?:讲|介绍|说|看|倒|演示|解释|分享)|把(?:门|窗|灯|空调|麦)/,
  ],
  // What somebody does all the time is nothing to do.
  [-9, /每[天次回周晚]|每个?(?:月|礼拜|星期)|天天|平时|一般|从来|经常|老是|总是|习惯/],
  [-4, longAgo],
  [
    -4,
    /(?<=\p{Script=Han})过(?!来|去)|[完掉好]了$|的$|(?<!为|除|收|吃|到|问)了(?!$)|^(?!.*(?:明|后天|今晚|马上|下周)).*了$/u,
  ],
  [-2, /[！!]|[啊呢嘛呀]$/],
];
/**
 * The sums of planIn are held against these. A named person needs 3, the speaker's plan or a
 * request to "你" needs 4, and a promise that counts as settled needs 5, or 3 when the speaker
 * volunteers.
 */
const enoughToPlan = 4;
const enoughToAsk = 3;
const enoughToPromise = 5;

/** Not "I" where something is done to me, or where a story is told: "他给我", "说我". */
const notTheDoer = '(?<!就|[说给跟问找对叫帮和与把被向是替请比教看靠等在从发带陪送借像])';
/**
 * Group 1 is the topic in front of the pronoun, at most 14 characters without another pronoun, and
 * group 2 is what follows. The lookaheads keep out 我们, 我的 and relatives such as 我妈.
 */
const doers = {
  我: new RegExp(
    `^([^我你您]{0,14}?)${notTheDoer}我(?![们的家妈爸哥姐弟妹儿女奶爷公婆岳侄老表同朋室邻徒]|那(?!天)|[大二三小]?[舅姨姑叔])(.+)$`,
    'su',
  ),
  你: new RegExp(
    `^([^我你您]{0,14}?)${notTheDoer}[你您](?![们的家妈爸]|可以(?!.*吗)|[大二三小]?[哥姐弟妹舅姨姑叔])(.+)$`,
    'su',
  ),
};

const everybody = '(?:大家|各位|同学们|家长们|所有人)';
const whenPattern = `(?:[^，。！？、]{0,14}?(?:[天晚周月年号日内后前]|[周期拜][一二三四五六日天末]|底)(?:之前|以前|前|早上|上午|中午|下午|晚上)?)?`;
const everybodyMust = new RegExp(
  `(?:^|，)(?:${everybody}|我们|咱们)都?${whenPattern}(?:一定)?(?:需要|必须|得|要|应该)${whenPattern}(${errand}.*)$`,
  'su',
);
const reminder =
  /^(?:.*，)?(([^，。我你他她还不没]{0,8}?)(?:请|大家|各位|同学们)?(?:都)?(?:记得|别忘了|不要忘了|别忘记|务必)(?!吗|吧|不)(\S.*))$/su;
const announced =
  /^(?:今天的|这次的|本周的|课后)?(?:作业|待办事项|待办|任务|行动项|下一步)(?:是|就是|为|：|:)(.+)$/su;
const everybodyAsked = new RegExp(`(?:请|麻烦)${everybody}(.+)$`, 'su');
const startsWithErrand = new RegExp(`^(?:${everybody}都?)?${errand}`);
/** "风扇马上买" */
const urgent = new RegExp(`^[^，。我你您他她不没]{0,8}(?:马上|赶紧|赶快|尽快)${errand}(?!.*了)`);
const takesOver = /^[^，你您请把]{0,8}(?:交给我|包在我身上)(?:吧|了|好了)?[。！]?$/;
/** "改完了，明天发给你们" */
const soonWithoutMe = new RegExp(`(?:^|，)${soon}(?:就|再|来|去)?${errand}(?!.*了)`);

/** "那我来写", "我去吧": takes on what somebody else has just said. */
export const volunteers =
  /^(?:.{1,8}，)?(?:那我(?!不|没|呢|怎|是|就不|们)|[^，我你]{0,6}我[^，我你不]{1,5}吧(?=[，。]|$))/;

export interface Spoken {
  /** With the "好，那" that leads into it. */
  text: string;
  /** Without it. */
  words: string;
  isQuestion: boolean;
  /** Begins with a no: "明天不行，我送孩子". */
  isRefusal: boolean;
}

/**
 * Tries the speaker's own plan, then a request to somebody, then a duty without a pronoun as its
 * doer. Undefined means that the sentence gives no task and readChinese goes on to its other
 * readings.
 */
export function readTask(
  { text, words, isQuestion, isRefusal }: Spoken,
  nameOf: NameLookup,
): Reading | undefined {
  if (/^(?:如果|要是|假如|万一)/.test(words)) return undefined;
  // Neither a question nor a sentence that begins with a no can be the speaker's promise, but it
  // may still ask something of others.
  const own = isRefusal || isQuestion ? undefined : planOf(words, '我');
  // Tested on text, because words has lost the 那 that the pattern looks for. "那我去" gets 3 points
  // for 去, too few for a promise by itself but enough for a volunteer.
  const isVolunteer = volunteers.test(text);
  const isPromise =
    own !== undefined && (own.sum >= enoughToPromise || (isVolunteer && own.sum >= enoughToAsk));
  // "我去买，小李你帮我搬"
  const request = isPromise && own.isFirst ? undefined : readRequest(words, nameOf, isQuestion);
  // Questions end here, with or without a request, so that the looser patterns below never turn
  // one into a task.
  if (request || isQuestion) return request;
  if (own && (isPromise || own.sum >= enoughToPlan)) return task({ who: 'speaker' }, own.action, isPromise);
  // Here no 我 has to stand in front of the verb: "改完了，明天发给你们" is the speaker's because it goes to
  // 你.
  const isOwn = soonWithoutMe.test(words) && /(?<!给|诉)我|[给发]你|告诉[你大]/.test(words);
  if (isOwn || takesOver.test(words)) return task({ who: 'speaker' }, words, true);
  return readDuty(words);
}

/**
 * A name is tried in each clause first, then 由…负责, then "你". A named request is settled unless it
 * was put as a question; one to "你" waits for an answer.
 */
function readRequest(words: string, nameOf: NameLookup, asked: boolean): Reading | undefined {
  for (const clause of fromEachClause(words)) {
    const called = calledIn(clause, nameOf);
    if (!called) continue;
    // A name in front may be only what the sentence is about. Without "你", it takes 请, 让, 叫 or 麻烦,
    // a lead-in such as 明天 or 去, or 把 to make it a task.
    const { name, rest, isSent } = called;
    // "小李明天去拿" is said to others.
    const isToOthers = isSent || leadsToVerb.exec(rest)?.[0] || rest.startsWith('把');
    const plan = planOf(rest, '你') ?? (isToOthers ? planIn(rest, rest, '', firstClause(rest)) : undefined);
    if (plan && plan.sum >= enoughToAsk) return task({ who: 'person', name }, plan.action, !asked);
  }
  // The name has to be the whole stretch between 由 and 负责, or nameOf is asked about the wrong
  // words.
  const charged = /^[^，。]{0,12}?由(.{2,4}?)(?:来)?负责/su.exec(words);
  const inCharge = charged && nameOf(charged[1] ?? '');
  if (inCharge) return task({ who: 'person', name: inCharge }, words, true);
  // "请你周五之前发给我"
  const plan = planOf(words.replace(/(?<=^|，)(?:请|麻烦)(?=[你您])/g, ''), '你');
  return plan && plan.sum >= enoughToPlan ? task({ who: 'listener' }, plan.action, false) : undefined;
}

/** Of everybody, or of nobody by name. */
function readDuty(words: string): Reading | undefined {
  const given = announced.exec(words);
  if (given) return task({ who: 'nobody' }, given[1] ?? '', true);
  const reminded = reminder.exec(words);
  if (reminded) {
    const [, all = '', object, action = ''] = reminded;
    // "周报大家记得周五交": what it is about stands in front.
    return task({ who: 'nobody' }, object ? all : action, true);
  }
  // Day 0 will do, since only the position and the deadline flag of the find are used.
  const [date] = findChineseDates(words, 0);
  // "尺码礼拜天之前报给小叶"
  const afterDate =
    date?.deadline && !/[我你他她，]/.test(words.slice(0, date.start)) ? words.slice(date.end) : '';
  // Something handed to "你" comes from the speaker; otherwise nobody is named. An empty afterDate
  // fits no errand and falls through.
  if (startsWithErrand.test(afterDate))
    return task({ who: /[给发][你您]/.test(words) ? 'speaker' : 'nobody' }, words, true);
  if (urgent.test(words)) return task({ who: 'nobody' }, words, true);
  const [, asked = ''] = everybodyAsked.exec(words) ?? [];
  // Without 请大家 or the like, asked is empty and has no dates. A request to everybody counts only
  // with a date in it.
  if (findChineseDates(asked, 0).length > 0) return task({ who: 'nobody' }, asked, false);
  const [duty = '', action = ''] = everybodyMust.exec(words) ?? [];
  // duty is the whole match, so a negation or question word in front of the errand cancels it too.
  return action && !/不|没|谁|什么|怎么|哪/.test(duty) ? task({ who: 'nobody' }, action, false) : undefined;
}

function task(owner: Owner, action: string, settled: boolean): Reading | undefined {
  // "发给客户，好吗？" becomes "发给客户": the tag asks for a yes and is no part of the work.
  const withoutTag = action.replace(
    /，(?:别忘了|记得啊?)[。！]?$|，?(?:好|行|可以)?(?:吗|吧|啊|不)?[？?]$/,
    '',
  );
  return { does: 'task', owner, action: trimmed(withoutTag), settled };
}

/** "小李，…", "让小李…", "小李你…" */
function calledIn(
  words: string,
  nameOf: NameLookup,
): { name: string; rest: string; isSent: boolean } | undefined {
  const [, sent = '', after = ''] = /^(请|让|叫|麻烦)?(.*)$/su.exec(words) ?? [];
  const spoken = /^(?:\p{Script=Latin}+|\p{Script=Han}{1,4})/u.exec(after)?.[0] ?? '';
  // A Chinese name is tried from four characters down to two, so the longest known one wins: 小李明天,
  // 小李明, then 小李. A Latin name has to fit whole.
  const shortest = /^\p{Script=Han}/u.test(spoken) ? 2 : spoken.length;
  for (let length = spoken.length; length >= shortest; length -= 1) {
    const name = nameOf(spoken.slice(0, length));
    if (name) return { name, rest: after.slice(length).replace(/^[，、 ]+/, ''), isSent: sent !== '' };
  }
  return undefined;
}

interface Plan {
  action: string;
  sum: number;
  /** Begins the sentence. */
  isFirst: boolean;
}

/** The sentence, and what is left of it after each comma. */
function fromEachClause(words: string): string[] {
  // Each piece runs on to the end of the sentence: "不换，我去借" gives the whole and "我去借". planIn
  // needs the later clauses to see what follows.
  return [...words.matchAll(/(?<=^|[，；;])[^，；;]/g)].map(({ index }) => words.slice(index));
}

function firstClause(words: string): string {
  return words.split(/[，；;。！？!?]/)[0] ?? '';
}

/** "我跟他熟，我去借": the surest counts. */
function planOf(words: string, who: keyof typeof doers): Plan | undefined {
  const plans = fromEachClause(words).flatMap((rest): Plan[] => {
    // Only the first clause is matched; a pronoun further on gets its turn with its own piece.
    const [, topic = '', doing] = doers[who].exec(firstClause(rest)) ?? [];
    return doing === undefined ? [] : [planIn(words, rest, topic, doing)];
  });
  // Plans with a sum of zero or less are dropped, and on a tie the earlier one stays.
  return plans.reduce<Plan | undefined>(
    (best, plan) => (plan.sum > (best?.sum ?? 0) ? plan : best),
    undefined,
  );
}

/** `doing` is what stands behind "我" or "你", `topic` what stands in front, `rest` both and what follows. */
function planIn(words: string, rest: string, topic: string, doing: string): Plan {
  const [lead = ''] = leadsToVerb.exec(doing) ?? [];
  // A sign counts once, however often it occurs.
  const sum = signs.reduce((all, [weight, pattern]) => all + (pattern.test(doing) ? weight : 0), 0);
  const isSoon = hasSoon.test(topic + lead);
  // "我去问，他说没有了"
  const isTold = !isSoon && longAgo.test(words.slice(0, -rest.length));
  // Looks at the topic, at what came before the clause and at what is reported after it, since any
  // of them can show that the matter is over.
  const isOver =
    isTold || longAgo.test(topic) || /，(?:[他她人家]*说(?:是|没|不)|你们(?:先|继续))/.test(rest);
  // "我明天发" gets 3 for the errand and 3 for 明天, 6 in all, and so is a promise.
  const total = sum + (isSoon ? 3 : 0) - (isOver ? 4 : 0);
  // "我周六要加班" may only be an excuse.
  const isNeed = /^[^，]{0,5}(?:得|要)(?!把)/.test(doing);
  // "页面我改": without what stands in front, nobody knows what to change.
  const isWhole = rest === words && /^(?:[今明后]天|[今明]晚)?$/.test(topic);
  // Where the action starts. A lead-in with a date is cut, so "我明天发" leaves "发"; 去 is kept in both
  // branches, and "我明天去拿" leaves "去拿".
  const verb =
    rest.indexOf(doing) +
    (findChineseDates(lead, 0).length > 0
      ? lead.replace(/去$/, '')
      : (/^(?:负责|[来会得要就先再也都还])*/.exec(lead)?.[0] ?? '')
    ).length;
  // The cap of 4 keeps a need below the 5 points of a promise, so it settles only when the speaker
  // volunteers.
  return {
    action: isWhole ? rest.slice(verb) : words,
    sum: isNeed ? Math.min(total, enoughToPlan) : total,
    isFirst: rest === words,
  };
}

/**
 * Expects the comma that saysNothing puts in place of the lead-in.
 */
const onlyErrand = new RegExp(`^，我?${errand}(?:个?电话|一下)?吧?。?$`);

/** "我去拿", "不换，太麻烦了": what it is about was said before. */
export function saysNothing(words: string): boolean {
  const [first = ''] = words.replace(/^(?:[算对完]了|好|行)，/, '').split('，');
  // whoAndWhen fits at the start even when it matches nothing, so a comma is put there in any
  // case. "我去拿" becomes "，拿" and says nothing, while "页面我改" keeps 页面. Doubled characters such as
  // 看看 go as well.
  const rest = first.replace(whoAndWhen, '，').replace(/(\p{Script=Han})\1/gu, '，');
  return onlyErrand.test(rest) || contentWords(rest).length === 0;
}

/** "把合同发给客户", and not "跟他说" or "拿去". */
export function standsAlone(action: string): boolean {
  const [first = ''] = action.split('，');
  // Pronouns are looked for in the whole action, but length and content only in its first clause.
  // 给我 is let through.
  return !/(?<!给)我|[你您他她它那这]/.test(action) && first.length > 3 && !saysNothing(first);
}
