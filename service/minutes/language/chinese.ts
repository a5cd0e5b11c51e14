// How Chinese speakers promise, ask, decide and disagree.
import { findChineseDates } from './chineseDates';
import { contentWords } from './chineseWords';
import type { SpokenLanguage, NameLookup, Owner, Reading, Relation, Reply } from './language';

const whenPattern = `(?:[^，。！？、]{0,14}?(?:[天晚周月年号日内后前]|[周期拜][一二三四五六日天末]|底)(?:之前|以前|前|早上|上午|中午|下午|晚上)?)?`;
const adverbPattern = `(?:来|去|先|再|会|就|马上|尽快|回头|晚点|一会儿|等会儿|负责|要|得|需要|必须|应该|记得|把|也|都|自己|亲自|单独|统一|请|麻烦|帮忙|帮我|帮|在)*`;
const actionPattern = `(?:发|写|整理|准备|联系|确认|更新|修改|修复|修一|修|检查|测试|安排|预约|预定|提交|画|做好|做完|做一|做个|跟进|处理|打电话|打个电话|统计|汇总|订|买|通知|组织|对接|上线|部署|补充|补|完成|出一|出个|查一|查|收一|收|交|带|发布|设计|申请|采购|邀请|约|报名|打印|翻译|调研|复习|预习|背|读完|上传|下载|下单|寄|付|催|协调|制定|落实|收集|收拾|办|拉个|建个|搭|填|签|给|跟|和|找|把|问|打听|查|试|教|洗|送|接(?!下来|着)|取|搬|扔|换|买|租|借|带|看看|弄|回(?!头|来))`;

/** The same verbs where they mean something that is over before the meeting is. */
const inTheRoom =
  /^(?:给(?:大家|你们)(?:讲|介绍|说|看|演示|解释|分享|总结|补充)|跟(?:大家|你们)(?:讲|说|介绍|分享|汇报)|和(?:大家|你们)(?:讲|说|分享)|补充(?:一点|一下|两|几|一句)|找不到|约等于|做个(?:自我|简单|总结)|把(?:话|这个问题)说|查不到|做一(?:下介绍|个介绍|个总结)|收到|给(?:你|我)(?:说|讲)|带(?:大家|你们)(?:看|学|了解|复习))/;

const startsWithAction = new RegExp(`^${actionPattern}`, 'u');
const ownPromise = new RegExp(
  `(?:^|[，,；;、\\s]|那|好)我(?!们)${whenPattern}(${adverbPattern})(${actionPattern}.*)$`,
  'su',
);
const surnames =
  '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧程曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛叶阎余潘杜戴夏钟汪田任姜范方石姚谭廖邹熊金陆郝孔白崔康毛邱秦江史顾侯邵孟龙万段雷钱汤尹黎易常武乔贺赖龚文';
const namePattern = `((?:[${surnames}][\\p{Script=Han}]{0,2}?(?:老师|经理|总监|总|工|主任|教授|医生|博士|同学|师傅)|[小老阿][${surnames}]|[\\p{Script=Han}]{2,4}?|[A-Z][a-z]+))`;
const personWill = new RegExp(
  `^(?:请|让|麻烦)?${namePattern}[，,、 ]?(你)?(${whenPattern})(${adverbPattern})(${actionPattern}.*)$`,
  'su',
);
const inCharge = new RegExp(`^(?:这个|这块|这件事|[^，。]{1,12}?)?由${namePattern}(?:来)?负责(.*)$`, 'su');
const youWill = new RegExp(
  `^(?:那|请|麻烦)?(?:你|您)(${whenPattern})(${adverbPattern})(${actionPattern}.*)$`,
  'su',
);
const everybodyMust = new RegExp(
  `(?:^|[，,])(?:大家|各位|同学们|所有人|我们|咱们)都?${whenPattern}(?:一定)?(?:需要|必须|得|要|应该)${whenPattern}(${actionPattern}.*)$`,
  'su',
);
const reminder =
  /^(?:.*[，,])?(([^，。我你他她还不没]{0,8}?)(?:请|大家|各位|同学们)?(?:都)?(?:记得|别忘了|不要忘了|别忘记|务必)(\S.*))$/su;
const announced =
  /^(?:今天的|这次的|本周的|课后)?(?:作业|待办事项|待办|任务|行动项|下一步)(?:是|就是|为|：|:)(.+)$/su;
const notToDo =
  /不用|不需要|不必|没必要|不要(?!忘)|不会|没法|不能|无法|没空|没时间|会不会|要不要|能不能|可不可以|别(?!忘)/;

const decided =
  /(?:^|[，,])(?:最后|最终|后来|所以|刚才|已经)?(?:我们|咱们|大家|会议|公司|团队|项目组|班委|双方)?(?:已经|最后|最终|刚才|今天|一致|都)*(?:决定(?!了?(?:着|因素|性))|商定|敲定|拍板|一致同意|达成一致|定下来|确定下来|说好了)|最终(?:决定|方案)是|就这么定|(?:日期|时间|地点|方案|价格|名字|预算)就?定(?:在|于|为)/;
const undecided =
  /没(?:有)?(?:决定|定|确定|达成)|未决定|再决定|决定不[了下]|怎么决定|谁来?决定|由.{1,8}决定|取决于|决定于|决定一下|如果|要是|需要决定|要决定|等.{1,12}决定/;
const proposed =
  /^(?:那|那么)?(?:我们|咱们)?(?:那)?(?:就|先|还是|建议|我建议|我提议).{3,}吧[。！!]?$|^我(?:建议|提议).{4,}$|^那?就(?!是|像|行|好|会|可以).{3,}$/;
/** 那就… comes at the end of a discussion. */
const concludes = /^(?:(?:好|行|可以|嗯|对|没问题)(?:的|吧|了)?[，,、 ]*)*(?:那就|那么就|所以|那我们|那)/;
const onlyProcess =
  /开始吧|继续吧|讲到这|到这里|休息|下课|散会|先这样|这样吧|看一下|说一下|讲一下|听一下|往下|讨论/;

const risk =
  /(?:有|存在|最大的|主要的?|一个)(?:个|一个|很大的?|一定的?)?风险|风险(?:是|在于)|我(?:比较|有点|很|最)?担心|隐患/;
const blocker = /卡住了|被.{1,12}(?:卡住|阻塞|挡住)|卡在/;
const harmless =
  /没(?:有|什么)?(?:太大|什么|大)?的?(?:风险|问题|故障|隐患|投诉)|不(?:用|必)?担心|问题不大|(?:问题|故障)(?:已经)?(?:解决|修复)/;

const excuse = new RegExp(
  `^${namePattern}(?:今天|这次|临时)?(?:请假|来不了|没来|不能来|不能参加|缺席|参加不了)`,
  'u',
);
const purpose =
  /(?:今天|本次|这次|这个)(?:的)?(?:会议?|课|讨论|分享|讲座)?(?:的)?(?:目的|目标|议题|主题)(?:主要)?(?:是|为)(.+)$|^(?:我们|咱们)?今天(?:我们|咱们|我)?(?:这节课|这次课|这个会)?(?:主要)?(?:来|要|想|会|是)?(?:给大家)?(?:讲|讨论|聊|说|学习|学|介绍|分享|评审|过)(?:一下|一讲|一聊|的是)?(.+)$/su;
const subject =
  /^(?:那)?(?:接下来|下面|现在|首先|最后|然后)(?:我们|咱们|我)?(?:先|再|来|就|要)?(?:进入|讲|看|说|聊|讨论|谈|学习|介绍)(?:一下|一讲|一看|讲|看|到)?(.+)$|^(?:我们|咱们)?(?:来)?(总结)一下|^(?:第[一二三四五六七八九十]|下一|最后一?)(?:个)?(?:部分|议题|话题|件事|项|点)(?:是|，|,|：|:)(.+)$/su;

const smallTalk =
  /^(?:大家|同学们|各位|老师|领导)?(?:早上|上午|下午|晚上)?(?:好|你好|您好)[。！!，,]?$|^(?:谢谢|辛苦|再见|拜拜|没有了|没了|好的?|对|嗯|是的?|可以|行|收到|明白)[^，,]{0,4}[。！!]?$|(?:听得到|听得见|看得到|能听到|能看到|听清楚?|听得清楚?)(?:我|吗|屏幕)|今天就到这|下课|散会|^好，?我们开始|稍等|等一下[。！]?$/;
const emptyQuestion =
  /(?:还)?有(?:什么|没有)?(?:其他)?(?:的)?问题(?:吗|没有|么)?[？?]?$|(?:有|没)(?:什么)?(?:意见|异议|想法|疑问)(?:吗|没有|么)?[？?]?$|(?:对|是|行|好)(?:吧|吗|不对|不好|不是)[？?]?$|明白(?:了)?(?:吗|没有)|清楚了吗|准备好了吗|有没有(?:人|同学)|谁(?:来|能)(?:说|回答)/;
const asksUnmarked =
  /(?:吗|么|呢)$|^(?:那|所以|但是)?(?:为什么|怎么|什么时候|什么是|谁|哪)|(?:是什么|是谁|怎么办|多少钱|贵不贵|行不行|好不好|是不是|有没有|能不能|会不会|要不要)[^，。]{0,12}$/;

const agrees =
  /^(?:好|行|可以|没问题|同意|赞成|对|嗯|是的|收到|明白|没意见|我没意见|就这么|OK|ok|必须的|当然|会的|能)/;
const refuses =
  /^(?:不行|不可以|不同意|不好|不了|不用|没空|抱歉|不好意思|恐怕|但是|可是|我(?:不行|没空|没时间|来不了|去不了))|我不同意/;
export const chinese: SpokenLanguage = {
  tag: 'zh',
  deadlinesHeading: '接下来',
  wordSpace: '',
  tidy,
  withoutLeadIn,
  gist,
  contentWords,
  isQuestion: (text) =>
    /[。！？!?]["”’』」]*$/.test(text) ? /[？?]["”’』」]*$/.test(text) : asksUnmarked.test(text),
  isUnfinished: (text) => /(?:[，、]|(?:和|把|给|跟|因为|但是|如果|然后|需要)[。，]?)$/.test(text),
  read,
  reply,
  pointsBack: (text) =>
    /它|[他她](?!们?[的说])|这个(?!\S{1,3}[要得])|那个|这事|这件事/.test(text.slice(0, 8)),
  valuesIn: (text) => [
    ...contentWords(text).map(({ key }) => key),
    ...(text.match(/\d+|[一二两三四五六七八九十百千]+(?=[块元号点月个周天年折人]|百|千|$)/g) ?? []),
  ],
  namesIn: (text) =>
    [
      ...text.matchAll(
        new RegExp(
          `(?<![\\p{Script=Han}])([小老阿][${surnames}]|[${surnames}][\\p{Script=Han}]?(?:老师|经理|总监|总|工|主任|教授|医生|博士|师傅))`,
          'gu',
        ),
      ),
    ].map(([, name = '']) => name),
  findDates: findChineseDates,
  relationIn,
  goalIn,
  leansOnOthers: (text) => /^(?:它|他|她|这|那|其|但|而且|所以|因为|对|不过|可是|会的|缺点|优点)/.test(text),
  describeShare: (percent) => `发言时间占 ${percent}%`,
  list: (items) => items.join('、'),
};

function tidy(text: string): string {
  return text
    .replace(/(^|[，,。！？；])\s*(?:嗯+|呃+|额+|啊|唔|哎|哈+)+(?:[，,。、]|(?=.))/g, '$1')
    .replace(/(那个|这个|就是|然后|就是说|我们|你们|我|你|他)(?:[，,、]?\1)+/g, '$1')
    .replace(/([，,])(?:那个|就是说|怎么说呢|你知道吧)[，,]/g, '$1')
    .replace(/\s+/g, ' ')
    .replace(/^[\s，,、。]+/, '')
    .trim();
}

const leadIn =
  /^(?:(?:好|好的|好吧|好啊|对|对的|嗯|行|行吧|那|首先|其次|最后|所以|然后|另外|还有|那么|OK|ok|是的|没错|其实|就是说|也就是说|而且|老师)[，,、]\s*|那(?![个些里边样么天年时种位次就])|那么|(?:所以|然后|而且)(?=我们|咱们|大家|你|我|他|她|这|为什么|以后|今天))/;

function withoutLeadIn(text: string): string {
  let rest = text;
  for (let next = rest.replace(leadIn, ''); next !== rest && next; next = rest.replace(leadIn, ''))
    rest = next;
  return rest;
}

const announces =
  /^(?:(?:所以|最后|最终|后来|刚才|已经)*(?:我们|咱们|大家|会议|公司|团队|项目组|班委|双方)?(?:已经|最后|最终|刚才|今天|一致|都)*(?:决定|商定|敲定|一致同意)了?|(?:不过|但是|可是|只是)?(?:还|也)?有(?:一)?(?:个|点)(?:很大的|小)?(?:风险|问题|隐患)(?:就)?是?|(?:最大的|主要的?|现在的)(?:风险|问题)(?:就)?是|我(?:比较|有点|很|最)?担心|(?:我们|咱们|大家)?(?:今天|现在|接下来|下面|先|主要)*(?:要|来|就)*(?:讨论|聊聊|谈谈|说说)(?:一下)?)[，,：:]?(?=.{4})/;

function gist(text: string): string {
  return withoutLeadIn(text).replace(announces, '');
}

function read(text: string, nameOf: NameLookup): Reading {
  const words = withoutLeadIn(text);
  const asked = chinese.isQuestion(text);
  if (smallTalk.test(words)) return { does: 'chat' };

  const task = readTask(words, nameOf, asked);
  if (task) return task;
  if (asked) {
    const empty = emptyQuestion.test(words) || contentWords(words).length === 0;
    return empty ? { does: 'chat' } : { does: 'ask', isChoice: /还是|要不要|我们|咱们|哪/.test(words) };
  }
  const absent = excuse.exec(words);
  if (absent) return { does: 'excuse', name: absent[1] ?? '' };
  const goal = purpose.exec(words);
  if (goal) {
    const stated = trimmed(goal[1] ?? goal[2] ?? '');
    return { does: 'state purpose', purpose: stated, subject: shortSubject(stated) };
  }
  const next = subject.exec(words);
  if (next) return { does: 'open subject', subject: shortSubject(next[1] ?? next[2] ?? next[3] ?? '') };
  if (decided.test(words) && !undecided.test(words)) {
    const because = /[，,]?(?:因为|主要是因为|原因是)(.+)$/su.exec(words);
    return {
      does: 'decide',
      decision: because && because.index > 4 ? words.slice(0, because.index) : words,
      reason: because && because.index > 4 ? trimmed(because[1] ?? '') : '',
    };
  }
  if (!harmless.test(words)) {
    if (blocker.test(words)) return { does: 'warn', of: 'blocker' };
    if (risk.test(words)) return { does: 'warn', of: 'risk' };
  }
  const definition = define(words);
  if (definition) return definition;
  return proposed.test(words) && !onlyProcess.test(words)
    ? { does: 'propose', as: concludes.test(text) ? 'conclusion' : 'offer' }
    : { does: 'tell' };
}

function readTask(words: string, nameOf: NameLookup, asked: boolean): Reading | undefined {
  if (/^(?:如果|要是|假如|万一)/.test(words)) return undefined;
  const task = (owner: Owner, action: string, settled: boolean): Reading | undefined =>
    notToDo.test(action) || inTheRoom.test(action) || /^.{0,2}[。！]?$/.test(action)
      ? undefined
      : // "我来写吧，下周一给你" needs all its words.
        { does: 'task', owner, action: shortAction(/^.{1,2}[，,]/.test(action) ? words : action), settled };

  const named = personWill.exec(words);
  const name = named && nameOf(named[1] ?? '');
  if (named && name) {
    const asksOrTells =
      named[2] !== undefined ||
      /负责|要|得|需要|必须|会|来|去|记得|把/.test(named[4] ?? '') ||
      named[3] !== '';
    if (asksOrTells && !notToDo.test(words))
      return task({ who: 'person', name }, withParticle(named[4], named[5]), !asked);
  }
  const charged = inCharge.exec(words);
  const inChargeName = charged && nameOf(charged[1] ?? '');
  if (charged && inChargeName) return task({ who: 'person', name: inChargeName }, words, true);
  if (asked && !/^(?:你|您|能不能|可不可以|可以|麻烦)/.test(words)) return undefined;

  const you = youWill.exec(words);
  if (you && !notToDo.test(words)) return task({ who: 'listener' }, withParticle(you[2], you[3]), false);
  if (asked) return undefined;

  const own = ownPromise.exec(words);
  if (own && !notToDo.test(words.slice(own.index))) {
    const planned =
      /会|来|去|负责|马上|尽快|回头|晚点|得|要|把/.test(own[1] ?? '') ||
      findChineseDates(own[0], 0).length > 0;
    const past = /[了过](?:$|[，。！])|已经|昨天|刚才|刚刚/.test(own[0]);
    if (planned && !past) return task({ who: 'speaker' }, withParticle(own[1], own[2]), true);
  }
  const given = announced.exec(words);
  if (given) return task({ who: 'nobody' }, given[1] ?? '', true);
  const reminded = reminder.exec(words);
  if (reminded) {
    const [, all = '', object, action = ''] = reminded;
    // "周报大家记得周五交": what it is about stands in front.
    return task({ who: 'nobody' }, object ? all : action, true);
  }
  const [date] = findChineseDates(words, 0);
  if (
    date?.deadline &&
    date.start === 0 &&
    startsWithAction.test(words.slice(date.end).replace(/^(?:大家|各位|同学们|所有人)都?/, ''))
  )
    return task({ who: 'nobody' }, words, true);
  const everybody = everybodyMust.exec(words);
  return everybody ? task({ who: 'nobody' }, everybody[1] ?? '', false) : undefined;
}

/** The object marker belongs to the action: "把课件发到群里". */
function withParticle(adverbs = '', action = ''): string {
  return adverbs.endsWith('把') ? `把${action}` : action;
}

function shortAction(action: string): string {
  const end =
    /(?:[，,]?(?:好|行|可以))?吗[？?]?$|[。！？!?；;]|[，,](?:然后|这样|因为|所以|不然|否则|好让|我们|你|他|她)/.exec(
      action,
    );
  return trimmed(end ? action.slice(0, end.index) : action);
}

function trimmed(text: string): string {
  return text.replace(/^[，,、：:\s]+|[。！!，,；;\s]+$/g, '');
}

function shortSubject(words: string): string {
  const subject = trimmed(words)
    .replace(/^第[一二三四五六七八九十]个?(?:部分|点|个问题)[，,：:]?/, '')
    .replace(/[，,。；;].*$/, '');
  const mostCharacters = 14;
  return subject.length > mostCharacters ? '' : subject;
}

function reply(text: string): Reply {
  if (refuses.test(text)) return 'refuses';
  return agrees.test(text) ? 'agrees' : 'other';
}

const notATerm =
  /^(?:这|那|它|他|她|我|你|大家|什么|谁|哪|今天|明天|现在|其实|因为|所以|如果|但|有|没|不|就|也|都|还|最|第|老师|同学|作业|优点|缺点|重点)/;

function define(words: string): Reading | undefined {
  const strict =
    /^(?:所谓的?)?([^，。、的]{2,12}?)[，,]?(?:是指|指的是|指的就是|的定义是|的意思是|就是指)(.{5,})$/su.exec(
      words,
    ) ?? /^所谓的?([^，。]{2,12}?)[，,]?就?是(.{5,})$/su.exec(words);
  const named = /^(?:.*[，,])?([^，,]{6,}?)(?:就)?(?:叫做|称为|被称为|叫作)([^，。的]{2,10})[。]?$/su.exec(
    words,
  );
  const term = strict?.[1] ?? named?.[2];
  const meaning = strict?.[2] ?? named?.[1];
  if (!term || !meaning || notATerm.test(term)) return undefined;
  return { does: 'define', term: trimmed(term), meaning: trimmed(meaning) };
}

const roles: [Relation['is'], string][] = [
  ['spouse', '老婆|妻子|太太|爱人|老公|丈夫|先生|女朋友|男朋友|未婚妻|未婚夫'],
  [
    'family',
    '妈妈|爸爸|母亲|父亲|姐姐|妹妹|哥哥|弟弟|女儿|儿子|姑姑|叔叔|舅舅|阿姨|外婆|奶奶|爷爷|外公|表哥|表姐|表弟|表妹',
  ],
  ['friend', '朋友|好朋友|闺蜜|邻居|室友|同学'],
  ['mentor', '导师|老师|教练|师父|教授'],
  ['colleague', '同事|老板|领导|经理|主管|助理|实习生|搭档'],
  ['other', '客户|律师|医生|会计|房东'],
];
const rolePattern = `(${roles.map(([, words]) => words).join('|')})`;
const personPattern = `([小老阿][${surnames}]|[${surnames}][\\p{Script=Han}]{1,2})`;
const saidBefore = new RegExp(
  `(?:我|我们)(?:的|们?公司的?)?${rolePattern}${personPattern}(?=[，,。！？、\\s]|$|[说会要去来在是把给今明也就已和跟])`,
  'u',
);
const saidAfter = new RegExp(`${personPattern}是(?:我|我们)(?:的)?${rolePattern}`, 'u');

function relationIn(text: string): Relation | undefined {
  const before = saidBefore.exec(text);
  const after = saidAfter.exec(text);
  const name = before?.[2] ?? after?.[1];
  const role = before?.[1] ?? after?.[2];
  if (!name || !role) return undefined;
  const is = roles.find(([, words]) => words.split('|').includes(role))?.[0] ?? 'other';
  return { name, role, is };
}

function goalIn(text: string): { goal: string; isHabit: boolean } | undefined {
  const match =
    /我(?:今年|明年|这个月|最近)?的(?:目标|心愿|新年计划)(?:就)?是(.+)$|我(?:今年|明年|以后|一直)?(?:很)?(?:想|打算|希望(?:能|可以)?|准备|要)((?:学会|学好|学习|考[过上取]|减肥|减重|跑完|写完|读完|戒|坚持|养成|练好|提高).+)$/su.exec(
      text,
    );
  const goal = trimmed(match?.[1] ?? match?.[2] ?? '');
  return goal ? { goal, isHabit: /每[天周日月]|坚持|养成/.test(goal) } : undefined;
}
