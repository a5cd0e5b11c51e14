// Who takes on what in a Chinese sentence: "我明天发", "页面我改", "小李你去问一下".
import { findChineseDates } from './chineseDates';
import { anyOf, contentWords, trimmed } from './chineseWords';
import type { NameLookup, Owner, Reading } from './language';

/** Errands: with these verbs, "我…" is a promise. */
export const errand = anyOf(
  '发 写 整理 准备 联系 确认 更新 修改 修复 修一 修 检查 测试 安排 预约 预定 提交 画 做好 做完 做一 做个 跟进 处理 打电话 打个电话 统计 汇总 订 买 通知 组织 对接',
  '上线 部署 补 完成 出一 出个 查 收 交 带 设计 申请 采购 邀请 约 报名 打印 翻译 调研 复习 预习 背 读完 上传 下载 下单 寄 付 催 协调 制定 落实 办 拉 建个 搭 填 签',
  '给 告诉 跟 和 找 把 问 打听 试 教 洗 送 接(?!下来|着) 取 搬 扔 换 租 借 看看 弄 改 贴 拍 剪 拿 切 调(?!休) 装 拆 挂 挑 录 挪 盯 核 叫[个人一两几] 回(?!头|来)',
);
const startsWithErrand = new RegExp(`^${errand}`);

/** A day, or "in a minute": nobody says when for what is no plan. */
const day = anyOf(
  '(?:这|下下?)?个?(?:周|星期|礼拜)[一二三四五六日天末]? [今明后]天 [今明]晚 [\\d一二三四五六七八九十]+[月号日点]半? 月底 [上中下]旬 这[两几]天 早上 上午 中午 下午 晚上',
);
const soon = `(?:${day}(?:之?前|以前)?|${anyOf('回头 晚点儿? 等下 等会儿? 一会儿? 待会儿? 马上 这就 尽快 立刻 有空 抽空 下班 [^，]{1,6}(?:之前|以前|之后|以后)')})`;
const willing = anyOf('来(?!不) 去(?!年|过) 负责 会 得 要 记得');
const beforeVerb = `(?:${soon}|${willing}|${anyOf('就 先 再 也 都 还 那(?![儿边里个]) 自己 亲自 可以 能 应该 必须 需要 当然 统一 单独 直接 帮忙 麻烦')})+`;
const leadsToVerb = new RegExp(`^${beforeVerb}`);
const hasSoon = new RegExp(soon);
const isPromised = new RegExp(`${soon}|${willing}`);
const whoAndWhen = new RegExp(`[我你您](?:${beforeVerb})?|^${beforeVerb}`);

/** What people are, feel, say and do all day: nothing is left to do afterwards. */
const noTask = new RegExp(
  `^${anyOf(
    '[^，]*(?:认识|很熟) 天天 平时 一般 经常 总 他们 她们 是 有 没 不 在(?!群|网|.{1,4}[上里]) 像 属 姓 俩 两 多 太 最 很 挺 真 好 行 OK ok 对 确 其实 倒 只 本来 原来 自己 [吧呢啊嘛吗的]',
    '想(?!想|办法) 觉 知道 认 以为 怕 怀疑 估 猜 听 喜欢 爱 敢 同意 赞成 反对 支持 明白 懂 理解 希望 担心 忘 当时 才 刚 已 正 昨 前 上(?!午|传|线|报|门) 每 一[直般向个] 一(?!会|[上下]|到|回|有|拿|收).{1,3}[就又] [跟和][^，]{1,4}(?:一[块起样]|平分)$',
    '说 讲 念 插 补充 介绍 解释 演示 分享 投 放一 建议 提议 接着 继续 总结 举 谢 辛苦 问(?:你|我|大家|个|一[个句]) 跟(?:你(?!去|一起)|大家|各位|[他她]是) 和(?:你|大家) 看(?!看|一下) [看查]一?下[啊哈]?[，,] 算 数一?下',
    '吃 睡 困 累 饿 坐 站 走 死 游 陪(?!你|您) 加个?班 眯 休 出差 请假 回趟?老?家 开会(?!的?时) 上课 值班 [接送带](?:孩子|孙|儿子|女儿|闺女|娃) 下棋 看[牙病] 送你 发[现烧呆] 等(?!下|会) 到(?:时候|现在) 这(?!边|就|两天|几天) 哪 怎 什么 为 拿什么',
  )}`,
);
/** Over before the meeting is. */
const inTheRoom = new RegExp(
  `你们(?:先|继续)|嘛。?$|^${anyOf(
    '给(?:大家|你们|你|您)(?:倒|讲|介绍|说|看|演示|解释|分享|总结|补充) 给我(?:说|讲) 带(?:大家|你们)(?:看|学|了解|复习) 做个(?:自我|简单|总结) 做一(?:下介绍|个介绍|个总结)',
    '把(?:话|这个问题)说 把(?:门|窗|灯|空调)[带关开调] 找不到 查不到 约等于 收到',
  )}|吃(?:了|掉|光|下去)`,
);
/** "我去问，他说没有了" is a story. */
const wasAnswered = /^[^，,]*[，,](?:[他她]们?说|人家说|说是)/;
export const past = /[来去买做写拿发到]的$|上一|(?:昨天|上[周次]|上礼拜|去年|刚才)(?!的)|刚(?!好)|已经/;
/** "去年我一个人去搬的"; "去年那张我改一下" is still to come. */
const longAgo = /(?:[去前]年|上[次回]|那[次回年]|小时候)(?!的|那)/;
/** "我买了菜"; "我改好了发你" is still to come. */
const didIt = /(?<=\p{Script=Han})过(?!来|去)|(?<!为|除|好)了|好了$/u;
const notToDo =
  /不|没|多少|才[\d一二两三四五六七八九十百]|[背记拿做写买听看跑吃赶找修]得(?:下|起|动|完|出|到|住|过)|别(?!忘|人|的)|谁|什么|怎么|哪/;
/** "我问问她能不能来" is no doubt about the asking. */
const askedOrSaid = /(?<=.(?:问|看|查|确认|打听|试|告诉|提醒|跟他说|一下)).*$/su;
/** "你写个通知", "你问一下": without a day, these tell a request from talk about somebody. */
const asksFor = /一下|\p{Script=Han}[个份张]|一[条趟遍句]|(\p{Script=Han})\1|给我|[来去把帮找发催定]|吧/u;

const everybody = '(?:大家|各位|同学们|家长们|所有人)';
const whenPattern = `(?:[^，。！？、]{0,14}?(?:[天晚周月年号日内后前]|[周期拜][一二三四五六日天末]|底)(?:之前|以前|前|早上|上午|中午|下午|晚上)?)?`;
const everybodyMust = new RegExp(
  `(?:^|[，,])(?:${everybody}|我们|咱们)都?${whenPattern}(?:一定)?(?:需要|必须|得|要|应该)${whenPattern}(${errand}.*)$`,
  'su',
);
const reminder =
  /^(?:.*[，,])?(([^，。我你他她还不没]{0,8}?)(?:请|大家|各位|同学们)?(?:都)?(?:记得|别忘了|不要忘了|别忘记|务必)(?!吗|吧|不)(\S.*))$/su;
const announced =
  /^(?:今天的|这次的|本周的|课后)?(?:作业|待办事项|待办|任务|行动项|下一步)(?:是|就是|为|：|:)(.+)$/su;

const everybodyAsked = new RegExp(`(?:请|麻烦)${everybody}(.+)$`, 'su');
/** "风扇马上买" */
const urgent = new RegExp(`^[^，,。我你您他她不没]{0,8}(?:马上|赶紧|赶快|尽快)${errand}(?!.*了)`);
const takesOver = /^[^，,你您请把]{0,8}(?:交给我|包在我身上)(?:吧|了|好了)?[。！]?$/;

/** "改完了，明天发给你们" */
const soonWithoutMe = new RegExp(`(?:^|[，,])${soon}(?:就|再|来|去)?${errand}(?!.*了)`);

/** "那我来写": takes on what somebody else has just said. */
export const volunteers = /^(?:.{1,4}[，,])?那我(?!不|没|呢|怎|是|就不|们)/;

export interface Spoken {
  /** With the "好，那" that leads into it. */
  text: string;
  /** Without it. */
  words: string;
  isQuestion: boolean;
  /** Begins with a no: "明天不行，我送孩子". */
  isRefusal: boolean;
}

export function readTask(
  { text, words, isQuestion, isRefusal }: Spoken,
  nameOf: NameLookup,
): Reading | undefined {
  if (/^(?:如果|要是|假如|万一)/.test(words)) return undefined;
  const request = readRequest(words, nameOf, isQuestion);
  if (request || isQuestion) return request;

  const own = isRefusal ? undefined : planOf(words, '我');
  if (own) {
    const isPromise = own.isFirm || own.isErrand || volunteers.test(text);
    return task({ who: 'speaker' }, own.action, isPromise, words);
  }
  const isOwn = soonWithoutMe.test(words) && /我|[给发]你|告诉[你大]/.test(words);
  if (isOwn || takesOver.test(words)) return task({ who: 'speaker' }, words, true);
  return readDuty(words);
}

function readRequest(words: string, nameOf: NameLookup, asked: boolean): Reading | undefined {
  const isClear = (plan: Plan) => plan.isFirm || asksFor.test(plan.action);
  for (const clause of fromEachClause(words)) {
    const called = calledIn(clause, nameOf);
    if (!called) continue;
    const { name, rest } = called;
    const isSent = called.isSent || rest.startsWith('把') || isPromised.test(rest.slice(0, 8));
    // "小李明天去拿" is said to others.
    const isToOthers = isSent && !/^[^，,]*[你您]/.test(rest);
    const plan = planOf(rest, '你') ?? (isToOthers ? planIn(rest, '', rest) : undefined);
    if (plan && isClear(plan)) return task({ who: 'person', name }, plan.action, !asked, rest);
  }
  const charged = /^[^，。]{0,12}?由(.{2,4}?)(?:来)?负责/su.exec(words);
  const inCharge = charged && nameOf(charged[1] ?? '');
  if (inCharge) return task({ who: 'person', name: inCharge }, words, true);
  const plan = planOf(words, '你');
  return plan && isClear(plan) ? task({ who: 'listener' }, plan.action, false, words) : undefined;
}

/** Of everybody, or of nobody by name. */
function readDuty(words: string): Reading | undefined {
  const given = announced.exec(words);
  if (given) return task({ who: 'nobody' }, given[1] ?? '', true);
  const reminded = reminder.exec(words);
  if (reminded) {
    const [, all = '', object, action = ''] = reminded;
    // "周报大家记得周五交": what it is about stands in front.
    return task({ who: 'nobody' }, object ? all : action, true, words);
  }
  const [date] = findChineseDates(words, 0);
  const afterDate = date?.deadline && date.start === 0 ? words.slice(date.end) : '';
  if (startsWithErrand.test(afterDate.replace(new RegExp(`^${everybody}都?`), '')))
    return task({ who: /[给发][你您]/.test(words) ? 'speaker' : 'nobody' }, words, true);
  if (urgent.test(words)) return task({ who: 'nobody' }, words, true);
  const [, asked = ''] = everybodyAsked.exec(words) ?? [];
  if (findChineseDates(asked, 0).length > 0) return task({ who: 'nobody' }, asked, false);
  const [duty = '', action = ''] = everybodyMust.exec(words) ?? [];
  return action && !notToDo.test(duty) ? task({ who: 'nobody' }, action, false) : undefined;
}

function task(owner: Owner, action: string, settled: boolean, words = action): Reading | undefined {
  if (inTheRoom.test(action)) return undefined;
  const short = shortAction(action);
  // "仓库里有，我去拿" needs all its words.
  return { does: 'task', owner, action: saysNothing(short) ? trimmed(words) : short, settled };
}

/** "小李，…", "让小李…", "小李你…" */
function calledIn(
  words: string,
  nameOf: NameLookup,
): { name: string; rest: string; isSent: boolean } | undefined {
  const [, sent = '', after = ''] = /^(请|让|叫|麻烦)?(.*)$/su.exec(words) ?? [];
  const spoken = /^(?:\p{Script=Latin}+|\p{Script=Han}{1,4})/u.exec(after)?.[0] ?? '';
  const shortest = /^\p{Script=Han}/u.test(spoken) ? 2 : spoken.length;
  for (let length = spoken.length; length >= shortest; length -= 1) {
    const name = nameOf(spoken.slice(0, length));
    if (name) return { name, rest: after.slice(length).replace(/^[，,、 ]+/, ''), isSent: sent !== '' };
  }
  return undefined;
}

interface Plan {
  action: string;
  /** Said with a day or with a word that promises. */
  isFirm: boolean;
  /** "我给他打电话" is a promise by itself, while "你给他打电话" waits for an answer. */
  isErrand: boolean;
}

/** Not "I" where something is done to me, or where a story is told: "他给我", "说我", "吃了我". */
const notTheDoer = '(?<![给跟问找对叫帮和与把被向是替请比教看靠等在从发带陪送借像])';
const about = '((?:(?![说让了着死到]|(?<!不)过|觉得|知道)[^我你您]){0,14}?)';
/** What it is about may stand in front: "页面我改". */
const whoWill = {
  我: new RegExp(
    `^${about}${notTheDoer}我(?![们的家妈爸哥姐弟妹儿女奶爷老表同朋那]|[大二三小]?[舅姨姑叔])(.+)$`,
    'su',
  ),
  你: new RegExp(`^${about}${notTheDoer}[你您](?![们的家妈爸会]|[大二三小]?[哥姐弟妹舅姨姑叔])(.+)$`, 'su'),
};

/** The sentence, and what is left of it after each comma. */
function fromEachClause(words: string): string[] {
  return [...words.matchAll(/(?<=^|[，,；;、])[^，,；;、]/g)].map(({ index }) => words.slice(index));
}

function planOf(words: string, who: keyof typeof whoWill): Plan | undefined {
  for (const clause of fromEachClause(words)) {
    const [all = '', topic = '', doing = ''] = whoWill[who].exec(clause) ?? [];
    const plan = doing && !/[，,；;]/.test(topic) ? planIn(all, topic, doing, who) : undefined;
    const isStory =
      (past.test(words.slice(0, -clause.length)) && !hasSoon.test(clause)) || longAgo.test(topic);
    if (plan && !isStory) return plan;
  }
  return undefined;
}

/** What is to be done, where the words behind "我" or "你" tell it. */
function planIn(all: string, topic: string, doing: string, who = '你'): Plan | undefined {
  const [first = ''] = doing.split(/[，,；;。！？!?…]/);
  const [lead = ''] = leadsToVerb.exec(first) ?? [];
  const verb = first.slice(lead.length);
  const isSoon = hasSoon.test(lead);
  if (noTask.test(first) || noTask.test(doing.slice(lead.length))) return undefined;
  const isDone = didIt.test(first) && !isSoon && !(who === '你' && /^把.*[^了]$/.test(verb));
  if (past.test(first) || wasAnswered.test(doing) || isDone) return undefined;
  if (notToDo.test(first.replace(askedOrSaid, ''))) return undefined;
  // "我来。"
  if (!verb) return /(?<!能)[来去]$/.test(lead) ? { action: all, isFirm: false, isErrand: false } : undefined;

  const isErrand = startsWithErrand.test(verb);
  const isFirm =
    isSoon || /来|去|负责/.test(lead) || (isErrand && lead !== '') || findChineseDates(all, 0).length > 0;
  if (!isFirm && !isErrand && !asksFor.test(first)) return undefined;
  // "页面我改": without what stands in front, nobody knows what to change.
  const hasTopic = topic.replace(leadsToVerb, '').length > 1;
  return {
    action: hasTopic ? all : doing.slice(lead.replace(/去$/, '').length),
    isFirm,
    isErrand: isErrand && topic === '',
  };
}

/** "我去拿", "不换，太麻烦了": what it is about was said before. */
export function saysNothing(words: string): boolean {
  const [first = ''] = words.replace(/^算了[，,]/, '').split(/[，,]/);
  return contentWords(first.replace(whoAndWhen, '，').replace(/(\p{Script=Han})\1/gu, '，')).length === 0;
}

function shortAction(action: string): string {
  const end =
    /[，,]?(?:好|行|可以)?(?:吗|吧|啊)?[？?]$|[。！？!?；;…]|[，,](?:然后|这样|因为|所以|不然|否则|好让|省得|反正|免得|别|让[他她]|我|你|他|她)/.exec(
      action,
    );
  return trimmed(end ? action.slice(0, end.index) : action);
}
