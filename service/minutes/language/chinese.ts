// How Chinese speakers promise, ask, decide and disagree.
import { findChineseDates } from './chineseDates';
import { callsOff, isQuestion, readChinese, replyInChinese } from './chineseTalk';
import { saysNothing, standsAlone } from './chineseTasks';
import { choicesIn, contentWords, trimmed, valuesIn } from './chineseWords';
import type { SpokenLanguage, Relation } from './language';

/**
 * Goes into character classes below, so each character counts by itself; a surname of two
 * characters would be read as two surnames.
 */
const surnames =
  '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧程曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛叶阎余潘杜戴夏钟汪田任姜范方石姚谭廖邹熊金陆郝孔白崔康毛邱秦江史顾侯邵孟龙万段雷钱汤尹黎易常武乔贺赖龚文';

export const chinese: SpokenLanguage = {
  tag: 'zh',
  deadlinesHeading: '接下来',
  wordSpace: '',
  tidy,
  withoutLeadIn,
  gist,
  contentWords,
  isQuestion,
  // A full stop after "因为" or "需要" doesn't finish the sentence, since these words need something
  // to follow.
  isUnfinished: (text) => /(?:[，、]|(?:和|把|给|跟|因为|但是|如果|然后|需要)[。，]?)$/.test(text),
  seam: /(?<!\d)[，,；;](?=.{4})/g,
  read: (text, nameOf) => readChinese(text, withoutLeadIn(text), nameOf),
  reply: replyInChinese,
  pointsBack,
  standsAlone,
  callsOff,
  valuesIn,
  choicesIn,
  // Only where no Chinese character stands right before: "王经理，你来" has a name, "找王经理" has none.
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
  // "先不换", "往后推一周" and "两万太多了" leave out what they are about.
  leansOnOthers: (text) =>
    /^(?:它|他|她|这|那|其|但|而且|所以|因为|对|不过|可是|会的|缺点|优点|好吧|先(?!生)|就(?!业)|还是|往后|[不别][^，]{1,4}，|[一两二三四五六七八九十百千万\d]+[，太万千百块])/.test(
      text,
    ),
  describeShare: (percent) => `发言时间占 ${percent}%`,
  list: (items) => items.join('、'),
};

/**
 * "他的" and "他说" don't count, nor does "这个方案要改", which names its thing.
 */
const pronoun = /它|[他她](?!们?[的说])|这个(?!\S{1,3}[要得])|那个|这么|这样|这事|这件事/;

/** "快递我去找他们经理" names them itself. */
function pointsBack(text: string): boolean {
  // Only what stands before the first pronoun can name what it means; words after it don't help.
  const found = pronoun.exec(text);
  return saysNothing(text) || (found !== null && contentWords(text.slice(0, found.index)).length === 0);
}

function tidy(text: string): string {
  // A comma between digits stays, as in "1,000"; others become full-width, the only kind that
  // isUnfinished knows. "嗯。" keeps its filler, since it may be the whole answer.
  return text
    .replace(/(?<!\d),|,(?!\d)/g, '，')
    .replace(/(^|[，,。！？；])\s*(?:嗯+|呃+|额+|啊|唔|哎|哈+)+(?:[，,、]|(?=[^。！？!?…]))/g, '$1')
    .replace(
      /(那个|这个|就是|然后|就是说|我们|你们|我|你|他)\1+|(?<=^|[，,。])(那个|这个|就是|然后|我们|你们|我|你|他)(?:[，,、]\2)+/g,
      '$1$2',
    )
    .replace(/([，,])(?:那个|就是说|怎么说呢|你知道吧)[，,]/g, '$1')
    .replace(/\s+/g, ' ')
    .replace(/^[\s，,、。]+/, '')
    .trim();
}

/**
 * Without a comma, "那" goes from "那我们" but stays in "那个" and "那天", where it is part of the word.
 */
const leadIn =
  /^(?:(?:好|好的|好吧|好啊|对|对的|嗯|行|行吧|那|首先|其次|最后|所以|然后|另外|还有|那么|OK|ok|是的|没错|其实|就是说|也就是说|而且|老师|这样|哦|噢|也是)[，,、]\s*|那(?![个些里边样么天年时种位次就块张家台本条件份批段])|那么|(?:所以|然后|而且)(?=我们|咱们|大家|你|我|他|她|这|为什么|以后|今天))/;

function withoutLeadIn(text: string): string {
  // Lead-ins pile up: "好，那我们走" becomes "那我们走", then "我们走". A text that is nothing but a lead-in,
  // such as "那", is kept, so the result is not emptied.
  let rest = text;
  for (let next = rest.replace(leadIn, ''); next !== rest && next; next = rest.replace(leadIn, ''))
    rest = next;
  return rest;
}

/**
 * At least four characters must remain: "我们决定不去" stays whole.
 */
const announces =
  /^(?:(?:所以|那|最后|最终|后来|刚才|已经)*(?:我们|咱们|大家|会议|公司|团队|项目组|班委|双方)?(?:已经|最后|最终|刚才|今天|一致|都|也)*(?:决定|商定|敲定|一致同意|同意(?!的)|就?(?:这么|这样)?[说商]?定了(?=[：:，,]))了?|(?:不过|但是|可是|只是)?(?:还|也)?有(?:一)?(?:个|点)(?:很大的|小)?(?:风险|问题|隐患)(?:就)?是?|(?:最大的|主要的?|现在的)(?:风险|问题)(?:就)?是|我(?:比较|有点|很|最)?担心|(?:我们|咱们|大家)?(?:今天|现在|接下来|下面|先|主要)*(?:要|来|就)*(?:讨论|聊聊|谈谈|说说)(?:一下)?)[，,：:]?(?=.{4})/;

/**
 * The lead-in goes first, because the announcement is only looked for at the very start:
 * "好，我们决定周五开会" becomes "周五开会".
 */
function gist(text: string): string {
  return withoutLeadIn(text).replace(announces, '');
}

/**
 * Each string serves as a pattern and is also split at its bars by relationIn, so it may hold only
 * plain words.
 */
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
/**
 * What must follow the name makes the greedy pattern give back a character that belongs to the
 * next word, such as "说".
 */
const saidBefore = new RegExp(
  `(?:我|我们)(?:的|们?公司的?)?${rolePattern}${personPattern}(?=[，,。！？、\\s]|$|[说会要去来在是把给今明也就已和跟])`,
  'u',
);
const saidAfter = new RegExp(`${personPattern}是(?:我|我们)(?:的)?${rolePattern}`, 'u');

function relationIn(text: string): Relation | undefined {
  // The two patterns capture in opposite order: role then name here, name then role in saidAfter.
  const before = saidBefore.exec(text);
  const after = saidAfter.exec(text);
  const name = before?.[2] ?? after?.[1];
  const role = before?.[1] ?? after?.[2];
  if (!name || !role) return undefined;
  // Whole words are compared, since "朋友" is also part of "女朋友" and would otherwise make a friend a
  // spouse.
  const is = roles.find(([, words]) => words.split('|').includes(role))?.[0] ?? 'other';
  return { name, role, is };
}

/**
 * After "我的目标是" anything is a goal; after "我想" only what begins with a listed verb, so "我想学好英语"
 * gives "学好英语" and "我想吃饭" gives none.
 */
function goalIn(text: string): { goal: string; isHabit: boolean } | undefined {
  const match =
    /我(?:今年|明年|这个月|最近)?的(?:目标|心愿|新年计划)(?:就)?是(.+)$|我(?:今年|明年|以后|一直)?(?:很)?(?:想|打算|希望(?:能|可以)?|准备|要)((?:学会|学好|学习|考[过上取]|减肥|减重|跑完|写完|读完|戒|坚持|养成|练好|提高).+)$/su.exec(
      text,
    );
  const goal = trimmed(match?.[1] ?? match?.[2] ?? '');
  return goal ? { goal, isHabit: /每[天周日月]|坚持|养成/.test(goal) } : undefined;
}
