// What users say about themselves: "I work at the town library", "我对花生过敏". Only what a sentence plainly states counts.
import type { ClientLanguage } from '../core/translations';
import { capitalised, clip } from '../minutes/wording';

/**
 * categoryNames needs a name for each of these in each client language, so a new category doesn't
 * compile until it has them all.
 */
export type FactCategory = 'work' | 'home' | 'life' | 'likes' | 'health';

export interface Fact {
  category: FactCategory;
  /** The heart of it: "Librarian". */
  title: string;
  /** The sentence. */
  text: string;
  /** "stable" for what doesn't change, "current" for what does, "historical" for what is past. */
  holds: 'stable' | 'current' | 'historical';
  /** The user takes it back. */
  isDenied?: true;
  /** Two facts with the same subject exclude each other: somebody lives in one place. */
  subject?: string;
}

/**
 * What a pattern captures becomes the title, so each alternative in it needs a group of its own; a
 * match that captures nothing is passed over. The other fields go into the fact as they are.
 */
type Rule = Pick<Fact, 'category' | 'holds' | 'subject'> & { says: RegExp };

/**
 * The replace removes the line breaks and indentation, and with them any space: a job of two words
 * would be joined into one and not be found.
 */
const englishJobs =
  `accountant|actor|actress|analyst|architect|artist|assistant|baker|biologist|carpenter|chef|chemist|coach|consultant|
  cook|dentist|designer|developer|director|doctor|driver|economist|editor|electrician|engineer|farmer|founder|freelancer|gardener|historian|
  journalist|judge|lawyer|lecturer|librarian|manager|mechanic|midwife|musician|nurse|officer|painter|pharmacist|photographer|physicist|pilot|
  plumber|producer|professor|programmer|psychologist|researcher|salesman|saleswoman|scientist|secretary|student|surgeon|teacher|therapist|
  trainer|translator|tutor|vet|waiter|waitress|writer`.replace(/\s+/g, '');

/** "I like that" and "I love the idea" say nothing about the speaker. */
const lastingTaste = `(?!(?:it|that|this|these|those|the|you|your|him|his|her|them|their|our|how|what|when|where|to (?:say|think|see|hear|add|know)|one|some|both|all|where|being here)\\b)`;

const english: Rule[] = [
  {
    category: 'work',
    holds: 'current',
    subject: 'job',
    says: new RegExp(
      `^i(?:['’]m| am) (?:now )?(?:an? |the )((?:[\\w-]+ ){0,3}(?:${englishJobs})\\b.*)$`,
      'i',
    ),
  },
  {
    category: 'work',
    holds: 'current',
    subject: 'employer',
    says: /^i (?:now )?work (?:at|for|as|in) (?!it\b|that\b|this\b)(.+)$|^i(?:['’]m| am) now working (?:at|for|as) (.+)$/i,
  },
  { category: 'work', holds: 'current', says: /^i(?:['’]m studying| am studying| study| teach) (.+)$/i },
  {
    category: 'work',
    holds: 'historical',
    says: /^i (?:used to (?:work (?:at|for|as|in)|be an?)|worked (?:at|for|as)|studied) (.+)$/i,
  },
  {
    category: 'home',
    holds: 'current',
    subject: 'home',
    says: /^i(?: now)? live (?:in|near|at) (.+)$|^i(?:['’]m| am)(?: now)? living (?:in|near|at) (.+)$/i,
  },
  {
    category: 'home',
    holds: 'current',
    subject: 'home',
    says: /^i(?:['’]ve| have)? (?:just |recently )?moved to (.+)$/i,
  },
  {
    category: 'home',
    holds: 'stable',
    says: /^i(?:['’]m| am| come) from (.+)$|^i (?:grew up|was born) in (.+)$/i,
  },
  { category: 'home', holds: 'historical', says: /^i used to live in (.+)$/i },
  {
    category: 'life',
    holds: 'stable',
    says: /^(my birthday is .+)$|^i have ((?:an?|one|two|three|four|five|\d) (?:\w+ )?(?:kids?|child|children|sons?|daughters?|brothers?|sisters?|dogs?|cats?)\b.*)$/i,
  },
  {
    category: 'health',
    holds: 'stable',
    says: /^i(?:['’]m| am) (allergic to .+|(?:an? )?(?:vegetarian|vegan|diabetic)\b.*)$|^i ((?:don['’]t|do not|can['’]t) eat .+)$/i,
  },
  {
    category: 'likes',
    holds: 'current',
    says: new RegExp(
      `^i (?:really |absolutely |just |always )?((?:love|like|enjoy|prefer|hate|can['’]t stand) ${lastingTaste}.+)$`,
      'i',
    ),
  },
];

/**
 * These patterns aren't tied to the end of the sentence; most captures stop at ， or 。 instead. The
 * order matters: 我是负责人 fits the job rule and also the later one for 我是…人, which would make it a
 * place of origin.
 */
const chinese: Rule[] = [
  {
    category: 'work',
    holds: 'current',
    subject: 'job',
    says: /^我(?:现在|目前)?(?:是|当)(?:一?[名个位])?([^，。是的]{0,12}(?:工程师|老师|教师|学生|医生|护士|律师|设计师|经理|总监|作家|研究员|教授|顾问|分析师|记者|程序员|会计|创始人|主管|负责人|厨师|司机|翻译|编辑|图书管理员))/,
  },
  {
    category: 'work',
    holds: 'current',
    subject: 'employer',
    says: /^我(?:换工作了[，,]?)?(?:现在|目前)?(在[^，。]{2,20}?(?:工作|上班|上学|读书|实习))/,
  },
  {
    category: 'work',
    holds: 'historical',
    says: /^我(?:以前|之前|曾经)(在[^，。]{2,20}?(?:工作|上班|上学|读书))/,
  },
  {
    category: 'home',
    holds: 'current',
    subject: 'home',
    says: /^我(?:搬家了[，,]?)?(?:现在|目前|刚|最近|上个?[周月]|去年|今年)*(?:住在?|搬到了?)([^，。]{2,20})/,
  },
  {
    category: 'home',
    holds: 'stable',
    says: /^我(?:来自|老家(?:在|是))([^，。]{2,12})|^我是([^，。这那]{2,5}人)/,
  },
  {
    category: 'life',
    holds: 'stable',
    says: /^(我的?生日(?:是|在)[^，。]+)|^我有([一二两三四五\d][个只条][^，。]{0,4}(?:孩子|儿子|女儿|哥哥|姐姐|弟弟|妹妹|猫|狗))/,
  },
  {
    category: 'health',
    holds: 'stable',
    says: /^我(对[^，。]{1,10}过敏|吃素|不能吃[^，。]{1,10}|不吃[^，。]{1,10})/,
  },
  {
    category: 'likes',
    holds: 'current',
    says: /^我(?:一直|真的|特别|非常|比较|最|很)*((?:不?喜欢|讨厌|爱(?!你|他|她))(?!这|那|你|他|她|它|的)[^，。]{2,24})/,
  },
];

const englishLeadIn =
  /^(?:(?:and|so|well|but|okay|ok|yes|yeah|no|that['’]s (?:wrong|not true)|actually|personally|by the way|as you know|you know|now|currently|(?:please )?(?:remember|note)(?: that)?)[,:.]? )+/i;
/**
 * No space is needed here, and the punctuation is optional: 其实，我住在杭州 becomes 我住在杭州, which the
 * rules can match from its start.
 */
const chineseLeadIn =
  /^(?:(?:不对|错了|其实|而且|然后|所以|那个|对了|顺便说一下|记住|请记住|你知道)[，,:：。]?)+/;

/**
 * Limits the title alone; the fact's text keeps its full length.
 */
const longestTitle = 60;

/**
 * Gives at most one fact per sentence, and undefined where no rule applies. The script of the
 * first character decides which set of rules is tried.
 */
export function factIn(sentence: string): Fact | undefined {
  const isChinese = /^\p{Script=Han}/u.test(sentence);
  const text = sentence.replace(isChinese ? chineseLeadIn : englishLeadIn, '').trim();
  // Questions and what would only be the case say nothing.
  if (/[?？]\s*$/.test(text) || /\b(?:if|would|when i was|wish|imagine)\b|如果|要是|假如/i.test(text))
    return undefined;
  for (const { says, ...rule } of isChinese ? chinese : english) {
    const said = says.exec(text)?.slice(1).find(Boolean);
    if (said) {
      const title = capitalised(clip(said.replace(/[\s.!。！]+$/, ''), longestTitle));
      return { ...rule, title, text: capitalised(text) };
    }
  }
  return undefined;
}

const englishDenial = / (?:do not|don['’]t|not|no longer)(?= )| any ?(?:more|longer)\b/gi;
/**
 * 不再 has to stand before 不, or 再 would be left behind and no rule would match. 我不再住在杭州了 becomes
 * 我住在杭州.
 */
const chineseDenial = /不再|不|没有|了(?=[。！]?$)/g;

/** "I no longer live in Lisbon" takes back that somebody lives there. */
export function factDeniedIn(sentence: string): Fact | undefined {
  // Here one Chinese character anywhere is enough, whereas factIn goes by the first character.
  const isChinese = /\p{Script=Han}/u.test(sentence);
  const opposite = sentence.replace(isChinese ? chineseDenial : englishDenial, '');
  const fact = opposite === sentence ? undefined : factIn(opposite);
  return fact && { ...fact, isDenied: true };
}

interface AskedSubject {
  /** One for each language. */
  asks: RegExp[];
  isMeant: (fact: Fact) => boolean;
}

/** "Where do I live?" is answered by "I've moved to Porto", which has none of its words. */
const home: AskedSubject = {
  // Goes by category, so former homes and places of birth are meant as well; the fact's "holds"
  // tells them apart.
  isMeant: ({ category }) => category === 'home',
  asks: [
    /\b(?:do|did) i (?:\w+ )?live\b|\bmy (?:home|address)\b/i,
    /我(?:现在|目前)?(?:住在?|家在)/,
    /(?:(?:私|僕|俺).*|^今?どこに)住んで/,
    /(?:(?:나는|내가|저는|제가).*|^어디에? )(?:살아|살고|살지|사는|삽니)/,
    /\bvivo\b/i,
    /j['’]habite|habit[eé]-je|\bje vis\b/iu,
  ],
};

const work: AskedSubject = {
  // Takes in jobs, employers and studies, past ones included.
  isMeant: ({ category }) => category === 'work',
  asks: [
    /\b(?:do|did) i (?:\w+ )?work\b|\bmy (?:job|work|profession|employer)\b|\bdo i do for (?:a living|work)\b/i,
    /我(?:现在|目前)?(?:的?(?:工作|职业)|在哪(?:里|儿)?(?:工作|上班))/,
    /(?:私|僕|俺)の(?:仕事|職業)|(?:(?:私|僕|俺).*|^今?)どこで働いて/,
    /(?:내|나의|제) ?(?:직업|직장)|(?:나는|내가|저는|제가) 어디(?:에서|서) 일/,
    /\btrabajo yo\b|\bmi (?:trabajo|profesión)\b|(?:dónde|en qué) trabajo\b/i,
    /\bmon (?:travail|métier)\b|travaill[eé]-je|\bje travaille\b/iu,
  ],
};

const allergies: AskedSubject = {
  // The health category also has diets in it, so the words of the fact decide here.
  isMeant: ({ text }) => /allerg|过敏/i.test(text),
  asks: [
    /\bam i allergic(?: to)?\b|\bmy allerg\w+/i,
    /我对(?:什么|哪些东?西?)过敏/,
    /(?:(?:私|僕|俺).*|^(?:何の)?)アレルギー/,
    /(?:나는|내가|저는|제가|^) ?(?:무슨|어떤) 알레르기/,
    /\bsoy al[eé]rgic[oa]\b|\bmis alergias\b/i,
    /suis-je allergique|\bje suis allergique\b|\bmes allergies\b/i,
  ],
};

/** Which facts about the user a question wants, and what else it says. */
export function factsAskedFor(
  question: string,
): { isMeant: AskedSubject['isMeant']; rest: string } | undefined {
  // The first subject with a matching pattern wins, so a question about both home and work is
  // taken as one about home.
  for (const { asks, isMeant } of [home, work, allergies]) {
    const words = asks.find((pattern) => pattern.test(question));
    if (words) return { isMeant, rest: question.replace(words, ' ') };
  }
  // The question is about none of these subjects.
  return undefined;
}

export const categoryNames: Record<ClientLanguage, Record<FactCategory, string>> = {
  en: { work: 'Work and studies', home: 'Home', life: 'Family and life', likes: 'Likes', health: 'Health' },
  zh: { work: '工作与学习', home: '居住', life: '家庭与生活', likes: '喜好', health: '健康' },
  ja: { work: '仕事と学び', home: '住まい', life: '家族と暮らし', likes: '好み', health: '健康' },
  ko: { work: '일과 공부', home: '사는 곳', life: '가족과 생활', likes: '취향', health: '건강' },
  es: { work: 'Trabajo y estudios', home: 'Hogar', life: 'Familia y vida', likes: 'Gustos', health: 'Salud' },
  fr: {
    work: 'Travail et études',
    home: 'Lieux de vie',
    life: 'Famille et vie',
    likes: 'Goûts',
    health: 'Santé',
  },
};
