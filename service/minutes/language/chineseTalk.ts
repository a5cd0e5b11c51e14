// What a Chinese sentence does in a conversation: promises, asks, proposes, settles, agrees.
import { readDecision, readProposal } from './chineseDecisions';
import { readTask, volunteers } from './chineseTasks';
import { anyOf, contentWords, trimmed } from './chineseWords';
import type { NameLookup, Reading, Reply } from './language';

const risk =
  /(?:有|存在|最大的|主要的?|一个)(?:个|一个|很大的?|一定的?)?风险|风险(?:是|在于)|我(?:比较|有点|很|最)?担心|隐患/;
const blocker = /卡住了|被.{1,12}(?:卡住|阻塞|挡住)|卡在/;
const harmless =
  /没(?:有|什么)?(?:太大|什么|大)?的?(?:风险|问题|故障|隐患|投诉)|不(?:用|必)?担心|问题不大|(?:问题|故障)(?:已经)?(?:解决|修复)/;

/**
 * The name is matched lazily, so that in "小李今天请假" it stops at 小李 and leaves 今天 to the optional
 * group.
 */
const excuse =
  /^(\p{Script=Han}{2,4}?|[A-Z][a-z]+)(?:今天|这次|临时)?(?:请假|来不了|没来|不能来|不能参加|缺席|参加不了)/u;

const purpose =
  /(?:今天|本次|这次|这个)(?:的)?(?:会议?|课|讨论|分享|讲座)?(?:的)?(?:目的|目标|议题|主题)(?:主要)?(?:是|为)(.+)$|^(?:我们|咱们)?今天(?:我们|咱们|我)?(?:这节课|这次课|这个会)?(?:主要)?(?:来|要|想|会|是)?(?:给大家)?(?:讲|讨论|聊|说|学习|学|介绍|分享|评审|过)(?:一下|一讲|一聊|的是)?(.+)$/su;
const subject =
  /^(?:那)?(?:接下来|下面|现在|首先|最后|然后)(?:我们|咱们|我)?(?:先|再|来|就|要)?(?:进入|讲|看|说|聊|讨论|谈|学习|介绍)(?:一下|一讲|一看|讲|看|到)?(.+)$|^(?:我们|咱们)?(?:来)?(总结)一下|^(?:第[一二三四五六七八九十]|下一|最后一?)(?:个)?(?:部分|议题|话题|件事|项|点)(?:是|，|,|：|:)(.+)$/su;

const smallTalk =
  /^(?:大家|同学们|各位|老师|领导)?(?:早上|上午|下午|晚上)?(?:好|你好|您好)[。！!，,]?$|^(?:谢谢|辛苦|再见|拜拜|没有了|没了|好的?|对|嗯|是的?|可以|行|收到|明白)[^，,]{0,4}[。！!]?$|(?:听得到|听得见|看得到|能听到|能看到|听清楚?|听得清楚?)(?:我|吗|屏幕)|今天就到这|下课|散会|^好，?我们开始|稍等|等一下[。！]?$/;
const emptyQuestion =
  /(?:还)?有(?:什么|没有)?(?:其他)?(?:的)?问题(?:吗|没有|么)?[？?]?$|(?:有|没)(?:什么)?(?:意见|异议|想法|疑问)(?:吗|没有|么)?[？?]?$|(?:对|是|行|好)(?:吧|吗|不对|不好|不是)[？?]?$|明白(?:了)?(?:吗|没有)|清楚了吗|准备好了吗|有没有(?:人|同学)|谁(?:来|能)(?:说|回答)/;
/**
 * Used by isQuestion only where the text has no closing mark to go by.
 */
const asksUnmarked =
  /(?:吗|么|呢)$|^(?:那|所以|但是)?(?:为什么|怎么|什么时候|什么是|谁|哪)|(?:是什么|是谁|怎么办|多少钱|贵不贵|行不行|好不好|是不是|有没有|能不能|会不会|要不要)[^，。]{0,12}$/;

/** A question that those who are there can settle. */
const choice =
  /还是|要不要|我们|咱们|[用选去放定挑买订要]哪|哪一?[种款天个家课首本件]|^(?!.*[你您他她]).*什么时候|(\p{Script=Han})不\1|(?:收|定|买|订|给|放|留|要|请|摆|改|开|交|派)(?:.{0,3})(?:多少|几)|怎么办|呢[？?]?$/u;
const asksSomething = /谁|什么|怎么|哪|多少|几|吗|呢|为/;

/**
 * Can match nothing, and holds no capturing group: agrees below counts on \1 being its own (.) in
 * 你看看.
 */
const oh = '(?:(?:哦|噢|啊|嗯|哎|咦|哇|行|好|好吧|那|对|OK|ok)[，,、。 ]*)*';
const consents = new RegExp(
  `^${oh}(?:同意|赞成|没意见|我没意见|成交|就这么|定了|说定|说好了|一言为定|大家都?同意)`,
);
/**
 * The lookahead at the end wants the agreeing words to be followed by a mark, a space or the end,
 * so "好" fits and "好几个" doesn't.
 */
const agrees = new RegExp(
  `^${oh}(?:好(?:的|嘞|啊|呀|吧|主意|办法)?|行+(?:啊|吧|的|了)?|可以(?:啊|的|呀)?|没问题|OK|ok|必须的|当然|会的|能|成|也好|听.{1,4}的|交给我|包在我身上|(?:当然)?我[来去]|明白|收到|知道了|(?:那?你|麻烦你|就)?辛苦(?:你|了)?|拜托|你(?:去|来|弄|定|(.)\\1)吧?|[^，,。不没还怎哪挺多最真只你他她行]{1,6}(?:挺?好|合适|有意思|可以|行|没问题|OK|ok)(?:啊|的|吧|呀|了)?)(?=$|[，,。！!…]| )`,
);
const promises = new RegExp(`^${oh}我?(?:马上|这就|一会儿?|等下|回头|待会儿?|晚点)(?!再说)`);
/**
 * 好 fits agrees as well, and replyInChinese asks that first; 嗯 and 对 alone get as far as this one.
 */
const nods = /^(?:对|嗯|是的|是啊|哦|好)(?:啊|的|了|呀|嗯)*(?=$|[，,。！!…]| )/;
const refuses =
  /(?:去|来|赶|弄|做)不(?:了|成|过来)|(?<![受忍少免大])不了了?[。！]?$|^(?:别闹|说正经|不行|不可以|不同意|不好(?!意思[，,]?我)|不了|不用|不要|不能|没空|抱歉|不好意思|恐怕|(?:但是|可是)(?!.*[？?]$)|我(?:不行|没空|没时间|来不了|去不了|不同意)|[^，,。]{1,6}不行)|我不同意/;

const declines =
  /太远|来不及|走不开|顾不上|没时间|(?<![受忍少免大])不(?:了(?!了之)|成(?=[。，了]|$))|我(?:可不|没空)/;
const spares = /不用(?:你|再|[^，。]{1,3}了)|别再?(?:[去来问买弄管找写做订打催发搞]|联系)了/;

/** "礼拜六去不成了", "老郭你别问了" */
export function callsOff(text: string): 'speaker' | 'listener' | undefined {
  // Where both patterns fit, the speaker's own withdrawal wins.
  if (declines.test(text)) return 'speaker';
  return spares.test(text) ? 'listener' : undefined;
}

/** "周四我有课", "礼拜六更好，礼拜天我要陪老婆", "他回老家了" */
const excuses = new RegExp(
  `^(?:[^，]{1,6}，(?=[^，]{0,2}[天拜期周]))?(?:(?:[今明后]天|[^，]?[周拜期][一二三四五六日天末]|[^，]{1,4}号|周末)?[早晚上中下午]*${anyOf(
    '[^，我]{0,4}(?:休息|没空|来不了) 我(?:[^，我]{1,2}[天末]|[^，我]{1,3}[一二三四五六日天末])?(?:不在|有(?!.?空)|[要得](?![把给])|约了|在|家|去[^，]*(?:培训|开会|出差)) 是我的',
  )}|[^，]{1,12}(?:回老家|辞职|搬走|休假|关门)了)`,
);

/**
 * The first reading that fits wins, so the order of the steps is part of the meaning; what fits
 * none of them is "tell". Patterns mostly run on words, while readProposal and isQuestion get the
 * full text with its lead-in.
 */
export function readChinese(text: string, words: string, nameOf: NameLookup): Reading {
  if (smallTalk.test(words)) return { does: 'chat' };
  const spoken = { text, words, isQuestion: isQuestion(text), isRefusal: refuses.test(words) };
  // Comes before the questions, because a request can be put as one; for a question readTask gives
  // back nothing but a request.
  const task = readTask(spoken, nameOf);
  if (task) return task;
  // An offer such as "那就周五？" is a question too and has to be tried before readQuestion. Nothing
  // below this line sees a question.
  if (spoken.isQuestion) return readProposal(text) ?? readQuestion(words);

  const absent = excuse.exec(words);
  if (absent) return { does: 'excuse', name: absent[1] ?? '' };
  const goal = purpose.exec(words);
  if (goal) {
    const stated = trimmed(goal[1] ?? goal[2] ?? '');
    return { does: 'state purpose', purpose: stated, subject: shortSubject(stated) };
  }
  const next = subject.exec(words);
  if (next) return { does: 'open subject', subject: shortSubject(next[1] ?? next[2] ?? next[3] ?? '') };
  const decision = readDecision(words);
  if (decision) return decision;
  // "没有风险" contains 有风险 and would fit risk, so the harmless phrases are ruled out first.
  if (!harmless.test(words)) {
    if (blocker.test(words)) return { does: 'warn', of: 'blocker' };
    if (risk.test(words)) return { does: 'warn', of: 'risk' };
  }
  return define(words) ?? readProposal(text) ?? { does: 'tell' };
}

/**
 * A choice is tested first and stays a question even if it has no content words. Of the rest,
 * stock phrases and questions with neither content nor a question word are only chat.
 */
function readQuestion(words: string): Reading {
  if (choice.test(words)) return { does: 'ask', isChoice: true };
  const isEmpty =
    emptyQuestion.test(words) || (contentWords(words).length === 0 && !asksSomething.test(words));
  return isEmpty ? { does: 'chat' } : { does: 'ask', isChoice: false };
}

export function isQuestion(text: string): boolean {
  if (/^.{2,6}呢。$/.test(text)) return true;
  // A closing mark, also one inside closing quotes, decides alone: "为什么不去。" is no question.
  // Wording counts only when there is no mark.
  return /[。！？!?]["”’』」]*$/.test(text) ? /[？?]["”’』」]*$/.test(text) : asksUnmarked.test(text);
}

export function replyInChinese(text: string): Reply {
  // Refusals go first, since "好的，但是来不了" begins like an agreement and would fit agrees.
  if (refuses.test(text) || excuses.test(text)) return 'refuses';
  if (consents.test(text)) return 'consents';
  if (agrees.test(text) || promises.test(text) || volunteers.test(text)) return 'agrees';
  return nods.test(text) ? 'nods' : 'other';
}

/**
 * Drops a leading 第一部分 and everything from the first comma, semicolon or full stop on:
 * "第一部分，预算，人员" gives "预算". An empty string means that no usable subject was left, either too long
 * or without content words.
 */
function shortSubject(words: string): string {
  const subject = trimmed(words)
    .replace(/^第[一二三四五六七八九十]个?(?:部分|点|个问题)[，,：:]?/, '')
    .replace(/[，,。；;].*$/, '');
  const mostCharacters = 14;
  // "今天说两个"
  return subject.length > mostCharacters || contentWords(subject).length === 0 ? '' : subject;
}

const notATerm =
  /^(?:这|那|它|他|她|我|你|大家|什么|谁|哪|今天|明天|现在|其实|因为|所以|如果|但|有|没|不|就|也|都|还|最|第|老师|同学|作业|优点|缺点|重点)/;

function define(words: string): Reading | undefined {
  // A plain 是 defines something only after 所谓; without it nearly any statement with 是 would pass
  // for a definition.
  const strict =
    /^(?:所谓的?)?([^，。、的]{2,12}?)[，,]?(?:是指|指的是|指的就是|的定义是|的意思是|就是指)(.{5,})$/su.exec(
      words,
    ) ?? /^所谓的?([^，。]{2,12}?)[，,]?就?是(.{5,})$/su.exec(words);
  const named = /^(?:.*[，,])?([^，,]{6,}?)(?:就)?(?:叫做|称为|被称为|叫作)([^，。的]{2,10})[。]?$/su.exec(
    words,
  );
  // The two forms are mirrored: strict has the term in front and the meaning behind, named has the
  // meaning in front of 叫做 and the term after it.
  const term = strict?.[1] ?? named?.[2];
  const meaning = strict?.[2] ?? named?.[1];
  if (!term || !meaning || notATerm.test(term)) return undefined;
  return { does: 'define', term: trimmed(term), meaning: trimmed(meaning) };
}
