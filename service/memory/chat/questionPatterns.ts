// How people ask their memory in six languages.
import type { ClientLanguage } from '../../core/translations';
import type { OutcomeKind } from './outcomes';

/** Questions about the memory as a whole, with no subject of their own. */
export type WholeQuestion = 'aboutMe' | 'goals' | 'todos' | 'people' | 'focus' | 'thoughts';

/**
 * A new word needs a pattern in all six languages and a case in daysOf, which turns it into a
 * first day and the day after the last. Weeks begin on Monday: on a Wednesday, "thisWeek" runs
 * from two days ago up to, but without, the day five days ahead. Words whose span starts after now
 * have one more effect: if no subject and no outcome is left in the question, readQuestion takes
 * it for one about to-dos. The order in this type decides nothing; that of the keys in each
 * "times" does.
 */
export type TimeWord =
  | 'dayBeforeYesterday'
  | 'dayAfterTomorrow'
  | 'today'
  | 'yesterday'
  | 'tomorrow'
  | 'nextWeek'
  | 'nextMonth'
  | 'thisWeek'
  | 'lastWeek'
  | 'thisMonth'
  | 'lastMonth'
  | 'thisYear'
  | 'lastYear';

interface QuestionPatterns {
  /** Small words by which a question shows its language. */
  marks: RegExp;
  /** What asks instead of naming a subject. */
  asking: RegExp;
  /** The question is about the user's own words. */
  ownWords: RegExp;
  /** The question is about what somebody said, and not about what is so. */
  saying: RegExp;
  /** The first that fits counts. "What goals do I have?" asks for goals, and not for facts about me. */
  questions: Record<WholeQuestion, RegExp>;
  /** Asks what came out of conversations. */
  outcomes: Record<OutcomeKind, RegExp>;
  /** Asks for a moment as a whole, by its title. */
  summary: RegExp;
  /** Greetings, thanks, "what can you do?": asks nothing of the memory. */
  smallTalk: RegExp;
  /** The first that fits counts: "the day after tomorrow" is not tomorrow. */
  times: Record<TimeWord, RegExp>;
}

/** In any language. */
export const asksForNumber =
  /\bwhen\b|\bhow (?:much|many|long|big|large|far|old|often|high|heavy|warm|cold|late|early|soon|fast)\b|多少|多[大长远久]|几|什么时候|哪[天年]|いつ|いく[つら]|何(?!\p{Script=Han})|どのくらい|언제|얼마|몇|cu[aá]nt|cu[aá]ndo|combien|(?<!\p{L})quand|quelle? (?:heure|jour|date)/iu;
/**
 * Joined with bars into one pattern for all languages, so no piece may begin or end with a bar:
 * the empty alternative would match almost anywhere. Being strings, they need double backslashes.
 * A word shared by languages stands here once, such as "six" for English and French. The letter
 * checks around the group in "number" keep "one" out of "phone" and "ten" out of "often", while
 * "fifteen" fits by its ending and "forty" as "for" and "ty". Chinese numerals stand outside those
 * checks, as they are written without spaces between words.
 */
const numberWords = [
  'one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|\\w+teen|(?:twen|thir|for|fif|six|seven|eigh|nine)ty|hundred',
  'thousand|million|half|dozen|twice|\\w+days?|january|february|march|april|june|july|august|september|october|november|december',
  'uno|dos|tres|cuatro|cinco|seis|siete|ocho|nueve|diez|once|doce|veint\\w+|(?:tre|cuare|cincue|sese|sete|oche|nove)nta|cien|cientos',
  'mil|medi[oa]|lunes|martes|miércoles|jueves|viernes|sábado|domingo|enero|febrero|marzo|abril|mayo|junio|julio|agosto|octubre',
  '(?:sept|nov|dic)iembre|deux|trois|quatre|cinq|sept|huit|neuf|dix|onze|douze|vingt|trente|(?:quar|cinqu|soix)ante|cents?|mille',
  'demie?|lundi|mardi|mercredi|jeudi|vendredi|samedi|dimanche|janvier|février|mars|avril|juin|juillet|août|(?:sept|nov|déc)embre',
];
/** Also days and months, which answer "when". */
export const number = new RegExp(
  `\\p{N}|(?<!\\p{L})(?:${numberWords.join('|')})(?!\\p{L})|[一二三四五六七八九十百千万两半]`,
  'iu',
);

/**
 * Key order decides wherever the first match wins. "avant-hier" must come before "hier", which
 * matches after the hyphen too, and "pasado mañana" before "mañana". "agree" counts as a decision
 * unless "to" follows, which makes it a promise. Spanish and French mostly check for letters with
 * \p{L}, since \b takes "é" for the end of a word. "What did we decide about the budget last
 * week?" loses "last week", then "decide", then the words of "asking", and "budget" remains.
 * Whatever is added to "asking" can no longer be searched for as a subject.
 */
export const questionPatterns: Record<ClientLanguage, QuestionPatterns> = {
  en: {
    marks:
      /\b(?:what|who|whom|when|where|which|why|how|did|does|do|is|was|were|have|has|the|my|me|i|about|said|say|with|we|tell|and|of|to|in)\b/gi,
    asking:
      /\b(?:summar|recent|last\b|late(?:ly|st)|past|record|remember|remind|focus|mention|discuss|meet|met\b|conversation|sp[eo]a?k|people|person|kn[eo]w|memor|moment|thought|idea|topic|subject|to-?dos?\b|task|(?:over)?due\b|open\b|show|list|find|my life|t[eo]ll|talk|hear|explain|detail|opinion|important|matters?\b)[a-z]*|\bwhat(?:['’]s| is) new\b|\b(?:happen|attend|participat)[a-z]*|\b(?:says?|said|still|yet|need|left to|an?|the|and|or|but|if|of|to|in|on|at|by|for|with|from|as|is|are|was|were|be|been|do|does|did|[a-z]+n['’]t|has|have|had|i|we|you|he|she|it|they|me|us|him|her|them|my|our|your|his|its|their|this|that|these|those|there|what|when|where|who|whom|whose|why|which|how|not|so|than|then|can|could|will|would|should|might|must|much|many|long|(?:any|some|every|no)(?:body|one|thing|where)?|all|also|just|ever|else|really|very|without|about|into|over|after|before|while|between|ma[dk]e)\b|['’]s\b/gi,
    ownWords:
      /\b(?:i|we)\b.*\b(?:sa(?:y|id)|thought|think|mention|promis|commit|agree|t(?:ake|ook) on)|\bmy\b/i,
    saying: /\b(?:sa(?:y|id)|think|thought|mention|t[eo]ll|told|talk|sp[eo]a?k|opinion)/i,
    questions: {
      goals:
        /(?:\bprogress\b.*)?\bmy goals\b|\bgoals (?:do|have|did) i(?: \w+)?|\bwhat(?:['’]s| is) my goal\b/i,
      todos: /\bto-?dos?\b|\btasks?\b|\b(?:have|need|left|still) to do\b|\bshould i do\b|due\b/i,
      aboutMe:
        /\babout me\b|\bwho am i\b|\bknow me\b|\bmy (?:job|work|profession|birthday|home|allerg)|\b(?:do|am) i (?:work|live|have|eat|like|love|allerg)(?! to\b)/i,
      people: /\bwho\b|\bpeople\b/i,
      focus: /\bfocus|\btopics?\b|\bon my mind\b/i,
      thoughts: /\bthoughts?\b|\bideas?\b|\bthinking\b/i,
    },
    outcomes: {
      decisions: /\b(?:deci(?:de|sion)|settle|conclu|agree(?!d? to\b))\w*/gi,
      promises: /\b(?:promis|commit|action items?|agreed? to\b|(?:take|took|taken) on\b)\w*/gi,
    },
    summary: /\bsummar|\brecap\b|\bhappened in\b|\bmeeting about\b/i,
    smallTalk:
      /^(?:hi|hello|hey|good (?:morning|afternoon|evening)|thanks?|thank you|ok(?:ay)?|great|bye|goodbye|how are you|what can you do|what can i ask(?: you)?|who are you|help)(?: (?:there|so much|very much|a lot|today))?[\s!.?,]*$/i,
    times: {
      dayBeforeYesterday: /\b(?:the )?day before yesterday\b/i,
      dayAfterTomorrow: /\b(?:the )?day after tomorrow\b/i,
      today: /\btoday\b/i,
      yesterday: /\byesterday\b/i,
      thisWeek: /\bthis week\b/i,
      lastWeek: /\blast week\b/i,
      thisMonth: /\bthis month\b/i,
      lastMonth: /\blast month\b/i,
      thisYear: /\bthis year\b/i,
      lastYear: /\blast year\b/i,
      tomorrow: /\btomorrow\b/i,
      nextWeek: /\bnext week\b/i,
      nextMonth: /\bnext month\b/i,
    },
  },
  zh: {
    marks: /[什么吗呢谁哪怎的了我们说过]/g,
    asking:
      /总结|回顾|重要|最近|发生|记得|记住|关注|主要|提到|提过|讨论|说过|说了|说到|会议|开会|对话|知道|记忆|记录|想法|话题|待办|未?完成|做完|到期|安排|见过|任务|事情|关于|告诉|进展|内容|哪些[人事]?|什么(?:时候|人|事)?|怎么样?|为什么|谁是?|是谁|在想|聊[过到了]|谈[到过了]|[我你咱]们?的?|有没有|是不是|没有|参加|多少钱?|哪[天里儿些个]|几[个号点]?|当时|最后|现在|[的了是在把吗呢]/g,
    ownWords: /我(?:们|曾经?|最近|之前|上周|昨天|都)*(?:说|提|谈|聊|想|答应|承诺|负责)/,
    saying: /说|提[到过]|认为|觉得|讲/,
    questions: {
      goals: /(?:我(?:现在|今年|还)?(?:的|有(?:哪些|什么|几个)?)|^哪些|^什么)目标/,
      todos:
        /待办(?:事项)?|任务|(?:什么|哪些)(?:到期|截止)|[要该]做(?:什么|的|哪些)|(?:什么|哪些)事?情?(?:[要该]|还?没有?)[做办完]/,
      aboutMe: /关于我(?!们)|我是谁|了解我|我的(?:工作|职业|生日)|我(?:住|在哪|对什么)/,
      people: /谁|哪些人|什么人/,
      focus: /关注|话题|在忙/,
      thoughts: /想法|思考|在想/,
    },
    outcomes: {
      decisions: /决定了?|定了|定下来?|敲定了?|结论/g,
      promises: /答应[了过]?|承诺[了过]?|负责/g,
    },
    summary: /总结|回顾|(?:会议|[周例]会)(?:上|里)?(?:都|主要)?(?:说|讲|谈|讨论)/,
    smallTalk:
      /^(?:你好|您好|嗨|早上好|下午好|晚上好|谢谢你?|多谢|再见|好的?|你是谁|你(?:能|会|可以)(?:帮我)?做(?:什么|些什么))[啊呀吗呢]?[\s。！!？?，,]*$/,
    times: {
      dayBeforeYesterday: /前天/,
      dayAfterTomorrow: /后天/,
      today: /今天/,
      yesterday: /昨天/,
      thisWeek: /这周|本周|这个?星期/,
      lastWeek: /上周|上个?星期/,
      thisMonth: /这个月|本月/,
      lastMonth: /上个?月/,
      thisYear: /今年/,
      lastYear: /去年/,
      tomorrow: /明天/,
      nextWeek: /下周|下个?星期/,
      nextMonth: /下个?月/,
    },
  },
  ja: {
    marks: /[\p{Script=Hiragana}\p{Script=Katakana}]/gu,
    asking:
      /最近|録音|大切|大事|重要|記録|記憶|関心|考え|話題|会議|内容|出来事|予定|未?完了|何|誰|私|自分|教え|進み|具合|タスク|アイデア|話し|言っ|会っ|残っ|覚え|向け|(?<!\p{Script=Han})人(?!\p{Script=Han})/gu,
    ownWords: /(?:私|僕|俺|自分)[はが]/,
    saying: /言|話|思/,
    questions: {
      goals: /(?:私の|自分の|今の|どんな|何の|^)目標/,
      todos: /や(?:ること|るべき|り残)|すべきこと|しなければ|しないと|すればいい|タスク|todo/i,
      aboutMe: /私について|私のこと|自分について/,
      people: /誰|人や|どんな人|[たな]人は/,
      focus: /関心|話題/,
      thoughts: /考え|アイデア/,
    },
    outcomes: {
      decisions: /決(?:め|ま|定)(?:\p{Script=Hiragana})*/gu,
      promises: /約束/g,
    },
    summary: /まとめ|要約/,
    smallTalk:
      /^(?:こんにちは|おはよう(?:ございます)?|こんばんは|ありがとう(?:ございます)?|はじめまして|何ができ(?:る|ます)の?か?)[\s。！!？?]*$/,
    times: {
      dayBeforeYesterday: /一昨日|おととい/,
      dayAfterTomorrow: /明後日|あさって/,
      today: /今日/,
      yesterday: /昨日/,
      thisWeek: /今週/,
      lastWeek: /先週/,
      thisMonth: /今月/,
      lastMonth: /先月/,
      thisYear: /今年/,
      lastYear: /去年|昨年/,
      tomorrow: /明日/,
      nextWeek: /来週/,
      nextMonth: /来月/,
    },
  },
  ko: {
    marks: /\p{Script=Hangul}/gu,
    asking:
      /(?<!\p{Script=Hangul})(?:최근|무슨|녹음|일정|요즘|아직|남[은았]|뭘|무얼|게(?!\p{Script=Hangul})|중요|소중|기록|기억|관심|생각|주제|회의|내용|정리|요약|주로|두는|어떤|어떻게|무엇|뭐|누[구가]|사람|일[을과이은]?(?!\p{Script=Hangul})|만[난났]|[나내](?!\p{Script=Hangul})|나에|내가|우리|대해|대한|했|말했|이야기|되어|가고|있|해|줘|알려|할|언제|어디|왜|아이디어|것)\p{Script=Hangul}*/gu,
    ownWords: /내가|제가|나는/,
    saying: /말|얘기|이야기|생각|라고/,
    questions: {
      goals: /(?:내 ?|나의 ?|어떤 ?|무슨 ?|^)목표\p{Script=Hangul}*/u,
      todos: /할 ?(?:일|게|것)|해야/,
      aboutMe: /나에 대해|내가 누구/,
      people: /누구|사람/,
      focus: /관심|주제/,
      thoughts: /생각|아이디어/,
    },
    outcomes: {
      decisions: /(?:결정|정했|정해)\p{Script=Hangul}*/gu,
      promises: /약속\p{Script=Hangul}*/gu,
    },
    summary: /요약|정리/,
    smallTalk: /^(?:안녕(?:하세요)?|고마워요?|감사합니다|(?:뭘|무엇을) 할 수 있(?:어|어요|나요))[\s.!?]*$/,
    times: {
      dayBeforeYesterday: /그저께|그제/,
      dayAfterTomorrow: /모레/,
      today: /오늘/,
      yesterday: /어제/,
      thisWeek: /이번 ?주/,
      lastWeek: /지난 ?주/,
      thisMonth: /이번 ?달/,
      lastMonth: /지난 ?달/,
      thisYear: /올해/,
      lastYear: /작년/,
      tomorrow: /내일/,
      nextWeek: /다음 ?주/,
      nextMonth: /다음 ?달/,
    },
  },
  es: {
    marks:
      /[¿¡ñ]|(?<!\p{L})(?:qué|quién|quiénes|cuándo|cómo|dónde|cuál|por qué|he|dicho|dijo|dije|el|la|los|las|del|con|mis?|de|sobre|una?|y|en)(?!\p{L})/giu,
    asking:
      /(?<!\p{L})(?:qu[eé]|qui[eé]n(?:es)?|cu[aá]ndo|c[oó]mo|d[oó]nde|cu[aá]l(?:es)?|cu[aá]nt[oa]s?|por|porque|he|has|ha|hemos|han|dich[oa]s?|dij\p{L}*|el|la|los|las|un|una|unos|unas|del?|al?|en|con|sin|sobre|mis?|tus?|su|me|mí|te|se|nos|lo|le|y|o|es|son|fue|era|va|voy|resum\p{L}*|importa\p{L}*|recient\p{L}*|recuerd\p{L}*|registro\p{L}*|ideas?|pensamiento\p{L}*|centrad\p{L}*|últimamente|persona\p{L}*|asunto\p{L}*|mencion\p{L}*|habl\p{L}*|reuni\p{L}*|tema\p{L}*|tarea\p{L}*|pendiente\p{L}*|soy|que|más|hay|conoc\p{L}*|tengo|debo|hacer|qued[ao]\p{L}*|falta\p{L}*|todavía|aún|decid\p{L}*|pas[oóa]\p{L}*|ocurr\p{L}*|grab\p{L}*|hic\p{L}*|hizo|venc\p{L}*|tom(?:a|ó)\p{L}*|tien\p{L}*|tenemos)(?!\p{L})/giu,
    ownWords: /(?<!\p{L})(?:he|hemos|mis?|dije|prometí|me compromet\p{L}*)(?!\p{L})/iu,
    saying: /(?<!\p{L})(?:d[ie]c|dij|dich|opin|piens|habl)/iu,
    questions: {
      goals: /(?:\bvan )?\bmis (?:objetivos|metas)\b|qu[eé] (?:objetivos|metas) tengo\b/i,
      todos: /pendientes?|tareas|(?:que|por|qu[eé] debo) hacer|qu[eé] vence/i,
      aboutMe: /(?:de|sobre) mí(?!\p{L})|quién soy/iu,
      people: /quién|personas/i,
      focus: /centrado|temas/i,
      thoughts: /ideas|pensamientos/i,
    },
    outcomes: {
      decisions: /(?<!\p{L})(?:decid|decisi|acord)\p{L}*/giu,
      promises: /(?<!\p{L})(?:promet|promes|compromet)\p{L}*/giu,
    },
    summary: /resum/i,
    smallTalk:
      /^[¡¿]?(?:hola|buenos días|buenas (?:tardes|noches)|(?:muchas )?gracias|adiós|cómo estás|qué puedes hacer)[\s!?.]*$/i,
    times: {
      dayBeforeYesterday: /anteayer|antes de ayer/i,
      dayAfterTomorrow: /pasado mañana/i,
      today: /(?<!\p{L})hoy(?!\p{L})/iu,
      yesterday: /(?<!\p{L})ayer(?!\p{L})/iu,
      thisWeek: /esta semana/i,
      lastWeek: /la semana pasada/i,
      thisMonth: /este mes/i,
      lastMonth: /el mes pasado/i,
      thisYear: /este año/i,
      lastYear: /el año pasado/i,
      tomorrow: /(?<!\p{L}|la )mañana(?!\p{L})/iu,
      nextWeek: /(?:la )?(?:próxima semana|semana que viene)/i,
      nextMonth: /(?:el )?(?:próximo mes|mes que viene)/i,
    },
  },
  fr: {
    marks:
      /(?<!\p{L})(?:(?:qu|j|l|d)['’]|(?:que|quoi|quand|qui|où|comment|pourquoi|est-ce|ai-je|dit|le|la|les|de|des|du|en|mes|mon|ma|sur|et|une?|avec|propos|dans|nous|il|reste|faire)(?!\p{L}))/giu,
    asking:
      /(?<!\p{L})(?:qu|j|l|d|s|n|m|t|c|que|quoi|quand|qui|où|comment|combien|pourquoi|quel\p{L}*|est|ce|ai|as|a|avons|ont|je|tu|il|elle|on|nous|vous|ils|moi|me|te|se|dit\p{L}*|dire|le|la|les|un|une|des?|du|au|aux|en|et|ou|à|y|mes|mon|ma|tes|ton|ta|ses|son|sa|sur|avec|sans|dans|pour|propos|sujet\p{L}*|suis|sont|était|résum\p{L}*|important\p{L}*|réce\p{L}*|réflexion\p{L}*|idées?|pensées?|notes?|concentr\p{L}*|personn\p{L}*|événement\p{L}*|mentionn\p{L}*|dois|faire|rappel\p{L}*|parl\p{L}*|réunion\p{L}*|rencontr\p{L}*|thème\p{L}*|tâche\p{L}*|faire|décid\p{L}*|pris\p{L}*|encore|reste\p{L}*|plus|pass[eé]\p{L}*|enregistr\p{L}*|fai[st])(?!\p{L})/giu,
    ownWords: /(?<!\p{L})(?:j['’]|(?:ai-je|avons-nous|mes|mon|ma)(?!\p{L}))/iu,
    saying: /(?<!\p{L})(?:di(?:t|re)|pens|parl)/iu,
    questions: {
      goals: /\bmes objectifs\b|quels objectifs (?:ai-je|j['’]ai|est-ce que j['’]ai)/i,
      todos: /tâches|à faire|dois(?:-je)?(?: encore)? faire/i,
      aboutMe: /à mon sujet|sur moi|qui suis-je/i,
      people: /(?<!\p{L})qui(?!\p{L})|personnes/iu,
      focus: /concentré|thèmes|sujets/i,
      thoughts: /réflexions|idées|pensées/i,
    },
    outcomes: {
      decisions: /(?<!\p{L})(?:décid|décisi)\p{L}*/giu,
      promises: /(?<!\p{L})(?:promi|promesse|engag)\p{L}*/giu,
    },
    summary: /résum/i,
    smallTalk:
      /^(?:bonjour|bonsoir|salut|merci(?: beaucoup)?|au revoir|ça va|que (?:peux-tu|pouvez-vous) faire)[\s!?.]*$/i,
    times: {
      dayBeforeYesterday: /avant-hier/i,
      dayAfterTomorrow: /après-demain/i,
      today: /aujourd['’]hui/i,
      yesterday: /(?<!\p{L})hier(?!\p{L})/iu,
      thisWeek: /cette semaine/i,
      lastWeek: /la semaine dernière/i,
      thisMonth: /ce mois(?:-ci)?/i,
      lastMonth: /le mois dernier/i,
      thisYear: /cette année/i,
      lastYear: /l['’]année dernière|l['’]an dernier/i,
      tomorrow: /(?<!\p{L})demain(?!\p{L})/iu,
      nextWeek: /la semaine prochaine/i,
      nextMonth: /le mois prochain/i,
    },
  },
};
