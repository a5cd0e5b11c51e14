// What the memory says around people's own words when it answers, in six languages.
import type { ClientLanguage } from '../../core/translations';

/**
 * One set of texts for one language. Members that stand over a list are headings, and those whose
 * names begin with "no" or "nothing" take the place of a list that would be empty. Two of them,
 * due and goal, hold a placeholder in braces that has to be filled in before the text is shown.
 */
export interface AnswerTexts {
  /** What one can ask. */
  hello: string;
  /**
   * Stands where a speaker's name would, for what the user said: "Vous, 11:04" before a quotation,
   * or "你：收一下作业" for a promise.
   */
  you: string;
  /**
   * Heading for quotations that fit the question well. A word of the question may still be missing
   * from them, as "broken" is in the tests about the greenhouse.
   */
  found: string;
  /**
   * Heading for quotations that match the question in part. A question about a lawyer who insures
   * the bees gets it when the bees were spoken of but no lawyer was.
   */
  closest: string;
  /**
   * Stands without quotations, for a memory that has moments but none on the subject. A memory
   * without any moments answers with the text called empty instead.
   */
  nothing: string;
  /** Before the first moment. */
  empty: string;
  /**
   * The reply when the user tells the chat something about themselves or corrects it. A denial of
   * something that was never known must not get this reply.
   */
  noted: string;
  /**
   * Takes the place of an earlier answer in the stored conversation once a moment it quoted is
   * deleted, so that the deleted words can't be read there either. The question above it stays.
   */
  forgotten: string;
  /** Lately, or in the time that was asked for; so are the other lists. */
  moments: string;
  /**
   * For a time without recordings, while other times may well have some.
   */
  noMoments: string;
  aboutMe: string;
  /**
   * The counterpart of aboutMe while no fact about the user is known.
   */
  nothingAboutMe: string;
  goals: string;
  /**
   * Given when no goal has been set, whatever the language of the question.
   */
  noGoals: string;
  todos: string;
  /**
   * Means that nothing at all is open, and is given even if the question named a time: "What is
   * due this week?" gets it from a user without to-dos.
   */
  noTodos: string;
  /** In the time that was asked for. */
  nothingDue: string;
  /**
   * The date is part of the sentence because its place differs: "due {date}" in English, but
   * "{date}到期" in Chinese. Adding a date at the end in code would break the second.
   */
  due: string;
  /**
   * Heading over the names of people who spoke in the user's moments, also when the question asks
   * about a certain time.
   */
  people: string;
  focus: string;
  thoughts: string;
  /**
   * Whole sentences by state, so that each language can order its words freely. The title goes in
   * for {goal} unchanged, which is why the Korean texts write both forms of a particle, as in
   * 은(는): the right one depends on the last sound of the title.
   */
  goal: Record<'active' | 'completed' | 'paused', string>;
  said: string;
}

/**
 * The Record type makes the compiler refuse a language without texts, or one that lacks a member,
 * so a new member has to be written six times. A typing error inside a placeholder isn't noticed
 * by the compiler. Headings end in a colon in some languages and in a full stop in Japanese and
 * Korean, so code must not count on either. The chat tests quote parts of these texts word for
 * word and have to change with them.
 */
export const answerTexts: Record<ClientLanguage, AnswerTexts> = {
  en: {
    hello:
      'You can ask me about everything that you have recorded: what was decided, who said what, what is still to do.',
    you: 'You',
    found: 'This is what I found:',
    closest: 'Nothing fits exactly. This comes closest:',
    nothing: 'I found nothing about that in your moments.',
    empty: 'There is nothing in your memory yet. Record something, then ask me about it.',
    noted: "I'll remember that.",
    forgotten: 'This answer quoted a moment that has since been deleted.',
    moments: 'Your moments:',
    noMoments: 'You recorded nothing in that time.',
    aboutMe: 'This is what you have said about yourself:',
    nothingAboutMe: 'You have not said anything about yourself yet.',
    goals: 'Your goals:',
    noGoals: 'You have not set a goal yet.',
    todos: 'Still to do:',
    noTodos: 'You have no open to-dos.',
    nothingDue: 'Nothing is due then.',
    due: 'due {date}',
    people: 'You heard from:',
    focus: 'You have mostly been speaking about:',
    thoughts: 'Your thoughts:',
    goal: {
      active: '"{goal}" is under way.',
      completed: 'You have reached "{goal}".',
      paused: '"{goal}" is on hold.',
    },
    said: 'What was said about it:',
  },
  zh: {
    hello: '你记录过的内容都可以问我：决定了什么、谁说过什么、还有什么要做。',
    you: '你',
    found: '我找到了这些：',
    closest: '没有完全对应的内容，最接近的是：',
    nothing: '在你的记录里没有找到相关内容。',
    empty: '这里还没有任何记忆。先录下点什么，再来问我吧。',
    noted: '好的，我记住了。',
    forgotten: '这条回答引用的记录已被删除。',
    moments: '你的记录：',
    noMoments: '那段时间没有记录。',
    aboutMe: '你说过的关于自己的事：',
    nothingAboutMe: '你还没有说过关于自己的事。',
    goals: '你的目标：',
    noGoals: '你还没有设定目标。',
    todos: '还没完成的待办：',
    noTodos: '没有未完成的待办。',
    nothingDue: '那段时间没有到期的待办。',
    due: '{date}到期',
    people: '和你交谈过的人：',
    focus: '你谈得最多的是：',
    thoughts: '你的想法：',
    goal: {
      active: '「{goal}」正在进行中。',
      completed: '「{goal}」已经完成。',
      paused: '「{goal}」已暂停。',
    },
    said: '相关的记录：',
  },
  ja: {
    hello: '記録したことなら何でも聞いてください。決まったこと、誰が何を言ったか、まだ残っていることなど。',
    you: 'あなた',
    found: '次の内容が見つかりました。',
    closest: '完全に一致するものはありませんが、近いものはこちらです。',
    nothing: 'それについての記録は見つかりませんでした。',
    empty: 'まだ記憶がありません。何か録音してから聞いてください。',
    noted: '覚えておきます。',
    forgotten: 'この回答で引用していた記録は削除されました。',
    moments: 'あなたの記録です。',
    noMoments: 'その期間の記録はありません。',
    aboutMe: 'あなたが自分について話したことです。',
    nothingAboutMe: '自分についての話はまだありません。',
    goals: '目標の一覧です。',
    noGoals: 'まだ目標はありません。',
    todos: '未完了のタスクです。',
    noTodos: '未完了のタスクはありません。',
    nothingDue: 'その期間に期限のあるタスクはありません。',
    due: '期限 {date}',
    people: '話した相手です。',
    focus: 'よく話していることです。',
    thoughts: 'あなたの考えです。',
    goal: {
      active: '「{goal}」は進行中です。',
      completed: '「{goal}」は達成しました。',
      paused: '「{goal}」は一時停止中です。',
    },
    said: '関連する記録です。',
  },
  ko: {
    hello:
      '기록한 내용은 무엇이든 물어보세요. 무엇을 결정했는지, 누가 무슨 말을 했는지, 할 일이 무엇인지 알려 드립니다.',
    you: '나',
    found: '찾은 내용입니다.',
    closest: '정확히 맞는 내용은 없지만 가장 가까운 것은 다음과 같습니다.',
    nothing: '그에 대한 기록을 찾지 못했습니다.',
    empty: '아직 기억이 없습니다. 먼저 무언가를 녹음한 뒤 물어보세요.',
    noted: '기억해 두겠습니다.',
    forgotten: '이 답변에서 인용한 기록이 삭제되었습니다.',
    moments: '기록 목록입니다.',
    noMoments: '그 기간의 기록이 없습니다.',
    aboutMe: '자신에 대해 말한 내용입니다.',
    nothingAboutMe: '아직 자신에 대해 말한 내용이 없습니다.',
    goals: '목표 목록입니다.',
    noGoals: '아직 세운 목표가 없습니다.',
    todos: '남은 할 일입니다.',
    noTodos: '남은 할 일이 없습니다.',
    nothingDue: '그 기간까지 해야 할 일은 없습니다.',
    due: '{date}까지',
    people: '이야기를 나눈 사람입니다.',
    focus: '가장 많이 이야기한 주제입니다.',
    thoughts: '말씀하신 생각입니다.',
    goal: {
      active: '"{goal}"은(는) 진행 중입니다.',
      completed: '"{goal}"을(를) 달성했습니다.',
      paused: '"{goal}"은(는) 잠시 멈춘 상태입니다.',
    },
    said: '관련 기록입니다.',
  },
  es: {
    hello:
      'Puedes preguntarme por todo lo que has grabado: qué se decidió, quién dijo qué, qué queda por hacer.',
    you: 'Tú',
    found: 'Esto es lo que he encontrado:',
    closest: 'Nada coincide del todo. Esto es lo más parecido:',
    nothing: 'No he encontrado nada sobre eso en tus registros.',
    empty: 'Tu memoria aún está vacía. Graba algo y luego pregúntame.',
    noted: 'Lo recordaré.',
    forgotten: 'Esta respuesta citaba un registro que se ha eliminado.',
    moments: 'Tus registros:',
    noMoments: 'No grabaste nada en ese tiempo.',
    aboutMe: 'Esto es lo que has dicho de ti:',
    nothingAboutMe: 'Todavía no has dicho nada sobre ti.',
    goals: 'Tus metas:',
    noGoals: 'Todavía no tienes ninguna meta.',
    todos: 'Queda por hacer:',
    noTodos: 'No tienes tareas pendientes.',
    nothingDue: 'No hay nada que hacer para entonces.',
    due: 'para el {date}',
    people: 'Has hablado con:',
    focus: 'Has hablado sobre todo de:',
    thoughts: 'Tus ideas:',
    goal: {
      active: '«{goal}» está en marcha.',
      completed: 'Has alcanzado «{goal}».',
      paused: '«{goal}» está en pausa.',
    },
    said: 'Lo que se dijo sobre ello:',
  },
  fr: {
    hello:
      "Vous pouvez m'interroger sur tout ce que vous avez enregistré : ce qui a été décidé, qui a dit quoi, ce qu'il reste à faire.",
    you: 'Vous',
    found: "Voici ce que j'ai trouvé :",
    closest: "Rien ne correspond exactement. Voici ce qui s'en approche le plus :",
    nothing: "Je n'ai rien trouvé à ce sujet dans vos moments.",
    empty: 'Votre mémoire est encore vide. Enregistrez quelque chose, puis posez-moi vos questions.',
    noted: "Je m'en souviendrai.",
    forgotten: 'Cette réponse citait un moment qui a été supprimé.',
    moments: 'Vos moments :',
    noMoments: "Vous n'avez rien enregistré à cette période.",
    aboutMe: 'Voici ce que vous avez dit de vous :',
    nothingAboutMe: "Vous n'avez encore rien dit à votre sujet.",
    goals: 'Vos objectifs :',
    noGoals: "Vous n'avez pas encore d'objectif.",
    todos: 'Il reste à faire :',
    noTodos: "Vous n'avez aucune tâche en cours.",
    nothingDue: "Rien n'est prévu pour cette période.",
    due: 'pour le {date}',
    people: 'Vous avez échangé avec :',
    focus: 'Vous avez surtout parlé de :',
    thoughts: 'Vos réflexions :',
    goal: {
      active: '« {goal} » est en cours.',
      completed: 'Vous avez atteint « {goal} ».',
      paused: '« {goal} » est en pause.',
    },
    said: "Ce qui s'est dit à ce sujet :",
  },
};
