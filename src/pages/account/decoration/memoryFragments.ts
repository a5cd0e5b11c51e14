// A hundred thoughts about memory, time and keeping records, each as a sentence in two languages and as a line of code.

interface MemoryFragment {
  /**
   * Chinese wording of the same thought as `en`. Nothing checks that the two agree, so a change to
   * one has to be carried over to the other by hand.
   */
  zh: string;
  /**
   * English wording, with typographic quotation marks inside the sentence. Where a sentence has a
   * straight apostrophe, as in “Today's trifles”, the literal stands in double quotes.
   */
  en: string;
  /**
   * A string for reading: nothing in this module evaluates it, and the names in it refer to
   * nothing in the program. Comment marks, braces and tags inside it are part of the text. Lines
   * that contain single quotes are held in double-quoted literals, so they need no escapes.
   */
  code: string;
}

/**
 * Each entry has to keep the order Chinese, English, code. All three are strings, so the compiler
 * notices a missing part but not two parts in the wrong places; the labels in the tuple type are
 * there for the reader. An entry's place here is also its index in the exported list, so inserting
 * or removing one in the middle shifts all that follow, while adding at the end leaves the others
 * where they are. Empty or repeated texts pass unnoticed.
 */
const texts: [zh: string, en: string, code: string][] = [
  [
    '说出口的话，风也想留一份。',
    'Of what is said aloud, even the wind would like a copy.',
    'wind.subscribe(voice, { copies: 1 })',
  ],
  [
    '会散了，答应过的事还坐在那里。',
    'The meeting has left; its promises are still in their chairs.',
    'room.filter((promise) => !promise.kept)',
  ],
  [
    '记得，是把一刻钟折成一行字。',
    'To remember is to fold a quarter of an hour into one line.',
    'const line = fold(minutes.slice(0, 15))',
  ],
  [
    '沉默也占时间，也该有时间戳。',
    'Silence takes time too. It deserves its timestamp.',
    "log({ at: now(), text: '' })",
  ],
  [
    '昨天没有走远，只是没人叫它。',
    'Yesterday never went far. Nobody has called its name.',
    "yesterday ??= call('yesterday')",
  ],
  [
    '最好的主意，常在门口才说出来。',
    'The best ideas tend to be said at the door.',
    "door.on('leaving', () => say(bestIdea))",
  ],
  [
    '忘记是默认值，记住要自己写。',
    'Forgetting is the default. Remembering has to be written.',
    'const memory = written ?? forgotten',
  ],
  [
    '每个决定，都曾经是一次犹豫。',
    'Every decision used to be a hesitation.',
    'const decision = await hesitation',
  ],
  [
    '你说“随便”的时候，我听见了偏好。',
    'When you said “whatever”, I heard a preference.',
    "parse('whatever').preference !== null",
  ],
  [
    '一分钟很短，刚好够改变主意。',
    'A minute is short: just long enough to change a mind.',
    'setTimeout(changeMind, 60_000)',
  ],
  [
    '笑声不用总结，原样留下就好。',
    'Laughter needs no summary. Keep it as it is.',
    'sound.isLaughter ? keep(sound) : sum(sound)',
  ],
  [
    '把问题记准，答案就少走一半路。',
    'Write the question down well, and the answer has half as far to go.',
    'answer.distance /= question.precision',
  ],
  [
    '没人记得的约定，只是一阵好天气。',
    'An agreement that nobody remembers was only nice weather.',
    'agreement.remembered || weather.nice',
  ],
  [
    '时间不等人，但可以倒带。',
    'Time waits for nobody, but it can be rewound.',
    'while (time.passes()) tape.keep(time)',
  ],
  [
    '声音先到，意思迟到了一会儿。',
    'The voice arrived first, the meaning a little later.',
    'await voice; await meaning',
  ],
  [
    '争论结束，两边都还剩半句话。',
    'When the argument was over, both sides had half a sentence left.',
    'sides.map((side) => side.sentence.rest())',
  ],
  [
    '记忆会润色，录音不会。',
    'Memory polishes. A recording does not.',
    'memory.polish(); Object.freeze(recording)',
  ],
  [
    '先听完，再同意；先听完，再反对。',
    'Hear it out, then agree. Hear it out, then object.',
    'await listen(); return agree() || object()',
  ],
  [
    '有些话，要十年后才听得懂。',
    'Some sentences take ten years to understand.',
    "understand(sentence, { after: '10 years' })",
  ],
  [
    '笔记替你记着，你才能放心忘记。',
    'The note remembers, so that you can forget in peace.',
    'note.keep(thing); mind.release(thing)',
  ],
  [
    '名字叫对了，话就好说了。',
    'Once the name is said right, the rest is easier to say.',
    'if (name.isRight) conversation.open()',
  ],
  [
    '今天的琐事，是明年的线索。',
    "Today's trifles are next year's clues.",
    'nextYear.clues.push(...today.trifles)',
  ],
  [
    '一句“我记得”，顶得过十句道歉。',
    'One “I remember” is worth ten apologies.',
    'remember.value === 10 * sorry.value',
  ],
  [
    '没说完的那句，比说完的都长。',
    'The sentence left unfinished is longer than all the others.',
    'unfinished.length === Infinity',
  ],
  [
    '钟表管长短，记忆管轻重。',
    'Clocks know how long it took. Memory knows how much it weighed.',
    'clock.length(day) !== memory.weight(day)',
  ],
  [
    '把“改天”写进日历，它才会来。',
    'Put “some day” into the calendar, or it will never come.',
    "calendar.add('some day') ?? never",
  ],
  [
    '同一分钟，我们各带走一半。',
    'It was one minute, and each of us took a different half home.',
    'const [mine, yours] = split(minute)',
  ],
  [
    '旧笔记里的字，比我年轻。',
    'The handwriting in my old notes is younger than I am.',
    'notes[0].hand.age < me.age',
  ],
  ['开会，是为了不必再开会。', 'We meet so that we need not meet again.', 'while (unclear) await meet()'],
  [
    '重要的事说三遍，或者记一遍。',
    'Say what matters three times, or write it down once.',
    'write(it) === say(it) + say(it) + say(it)',
  ],
  [
    '迟到的人，带来了没人想到的问题。',
    'The one who came late brought the question that nobody had.',
    'questions.push(latecomer.question)',
  ],
  [
    '窗外在下雨，纪要里没有写。',
    'It was raining outside. The minutes do not mention it.',
    'minutes.weather // undefined',
  ],
  [
    '回忆不是回放，是重新剪辑。',
    'To recall is not to play back. It is a new cut.',
    'recall(scene) === edit(scene)',
  ],
  [
    '答应得快的事，要写得慢一点。',
    'What is promised fast should be written down slowly.',
    'pen.speed = 1 / promise.speed',
  ],
  [
    '一天有 1440 次重新开始的机会。',
    'A day has 1,440 chances to begin again.',
    'for (const minute of day) begin()',
  ],
  [
    '停顿的那两秒，才是重点。',
    'The two seconds of pause were the point of the sentence.',
    'sentence.point === pause(2)',
  ],
  [
    '没人打断，真话会自己走出来。',
    'If nobody interrupts, the truth comes out by itself.',
    'if (!interrupted) truth.emerge()',
  ],
  [
    '功劳记给说第一句的人。',
    'The credit goes to whoever said the first sentence.',
    'credit(transcript[0].speaker)',
  ],
  [
    '记录不为追究，是为了接着说。',
    'We keep records not to blame, but to go on talking.',
    "record.purpose = 'continue' // not 'blame'",
  ],
  [
    '一个故事讲三遍，就换了主人。',
    'Told three times, a story has a new owner.',
    'story.retell(3).owner !== story.owner',
  ],
  ['空白页也在听。', 'The blank page is listening too.', 'page.isBlank && page.isListening'],
  [
    '散场前那句“对了”，最值得录。',
    'The “by the way” before everybody leaves is worth recording.',
    "recorder.stop({ after: 'by the way' })",
  ],
  [
    '时间磨小了大事，留亮了小事。',
    'Time wears the big things down and leaves the small ones shining.',
    'time.polish(things.filter(isSmall))',
  ],
  [
    '问“为什么”的人，替大家省了一个月。',
    'Whoever asked “why?” saved everybody a month.',
    "ask('why').saves // 1 month",
  ],
  [
    '记忆是群岛，记录是渡船。',
    'Memory is an archipelago. The record is its ferry.',
    'ferry.connect(island, island)',
  ],
  [
    '结论忘了，却记得那杯茶的温度。',
    'The conclusion is gone; how warm the tea was is not.',
    "memory.get('tea').warmth // still warm",
  ],
  [
    '每说一次“总之”，就有人被留在外面。',
    'With every “in short”, somebody is left outside.',
    'const { short, ...leftOutside } = story',
  ],
  ['证人会老，时间戳不会。', 'Witnesses grow old. Timestamps do not.', 'witness.age++; stamp.age === 0'],
  [
    '想说的很多，先说时间和地点。',
    'There is so much to say. Begin with when and where.',
    'tell(when, where, ...everything)',
  ],
  [
    '影子最短的时候，会开得最长。',
    'When the shadows are shortest, the meetings are longest.',
    'noon.shadow.length < noon.meeting.length',
  ],
  [
    '大家都点了头，点给不同的事。',
    'Everybody nodded, each at something else.',
    'new Set(nods.map((nod) => nod.reason)).size',
  ],
  [
    '删掉的那一句，我偷偷留着。',
    'The line that was struck out, I secretly kept.',
    'drawer.put(diff(draft, final).removed)',
  ],
  [
    '说慢一点，未来的你在抄笔记。',
    'Speak slowly. Your future self is taking notes.',
    'speak({ rate: 0.8, to: futureSelf })',
  ],
  [
    '不确定也是信息，请照原样记。',
    'Not being sure is information too. Write it down as it is.',
    'certain: null // which is not false',
  ],
  [
    '一个好标题，找得回一整个小时。',
    'A good title brings a whole hour back.',
    'search(title)[0] === wholeHour',
  ],
  [
    '记性好的人，常常只是爱听。',
    'People with a good memory often simply like to listen.',
    'memory.size += listening',
  ],
  [
    '昨夜想通的事，早上只剩一个逗号。',
    'What was so clear last night is a comma this morning.',
    "insight.at('morning') === ','",
  ],
  [
    '走廊三分钟，推翻了会议室三小时。',
    'Three minutes in the corridor undid three hours in the room.',
    'corridor(3 * minute).revert(room(3 * hour))',
  ],
  [
    '有人负责说，总得有人负责记得。',
    'Some do the talking. Somebody has to do the remembering.',
    'assign({ talking: some, memory: somebody })',
  ],
  [
    '回声不是重复，是房间的意见。',
    'An echo is no repetition. It is the opinion of the room.',
    'echo(words) === room.opinion(words)',
  ],
  [
    '把“大概”写下来，它会自己变准。',
    'Write “roughly” down, and it grows exact by itself.',
    'while (rough) rough = write(rough)',
  ],
  [
    '孩子问起那天，我翻到了第三页。',
    'The child asked about that day, and I turned to page three.',
    'answer(child, diary.page(3))',
  ],
  [
    '过去没有变，变的是搜索词。',
    'The past has not changed. The search terms have.',
    'past.search(newWords).length > 0',
  ],
  [
    '声音最大的意见，不必占最多的行。',
    'The loudest opinion need not get the most lines.',
    'lines(opinion) !== volume(opinion)',
  ],
  [
    '没人说再见，录音里有关门声。',
    'Nobody said goodbye. The recording has the sound of the door.',
    "recording.at(-1) === 'door closes'",
  ],
  [
    '今天停在这里，明天从这里开始。',
    'Here we stop today, and here we start tomorrow.',
    'tomorrow.start = today.end',
  ],
  [
    '头脑忘掉的路，脚还认得。',
    'The feet still know the way that the head has forgotten.',
    'head.find(way) ?? feet.find(way)',
  ],
  [
    '换一种说法，事情就有了出口。',
    'Put another way, the matter had a way out.',
    'rephrase(problem).exits.length > 0',
  ],
  [
    '一行注释，救了三年后的一个下午。',
    'One comment saved an afternoon three years later.',
    '/* why */ saves(afternoon, { in: 3 * years })',
  ],
  [
    '听见不难，难在让对方知道。',
    'Hearing is easy. Letting the other know is the hard part.',
    "hear(you) && tell(you, 'heard')",
  ],
  [
    '第一遍听见话，第二遍听见人。',
    'The first time you hear the words, the second time the person.',
    'const [words, person] = [play(), play()]',
  ],
  [
    '计划赶不上变化，记录赶得上。',
    'Plans cannot keep up with change. Records can.',
    'record.speed >= change.speed',
  ],
  [
    '我们不缺时间，缺一枚书签。',
    'What we lack is not time. It is a bookmark.',
    'time.length > 0 && !bookmark',
  ],
  [
    '房间空了，白板还在开会。',
    'The room is empty. The whiteboard is still in session.',
    'room.people === 0 && whiteboard.inSession',
  ],
  [
    '把你的话记全，是一种礼貌。',
    'There is a courtesy in writing down all that you said.',
    'transcript.complete === courtesy',
  ],
  [
    '重听那次争吵，听到的是害怕。',
    'Played again, the quarrel turns out to be fear.',
    'quarrel.replay().without(volume) === fear',
  ],
  [
    '夜里写的字，白天替你说话。',
    'Words written at night speak for you by day.',
    'night.write(words); day.say(words)',
  ],
  [
    '一个人的“显然”，是另一个人的谜。',
    "One person's “obviously” is another one's riddle.",
    'obvious(me) && !obvious(you)',
  ],
  [
    '有了日期，往事才排得了队。',
    'Give them dates, and the things of the past queue up.',
    'past.sort((a, b) => a.date - b.date)',
  ],
  [
    '会很短，因为有人读过了材料。',
    'The meeting was short because somebody had done the reading.',
    'meeting.length = hour - homework',
  ],
  [
    '谢谢要说出来，也要记下来。',
    'Thanks should be said, and written down as well.',
    'say(thanks) && write(thanks)',
  ],
  [
    '遗憾，多半没有录音。',
    'Most regrets come without a recording.',
    'regrets.every(({ recording }) => !recording)',
  ],
  [
    '数字会被引用，语气会被忘记。',
    'The figures get quoted. The tone of voice gets lost.',
    'quote(figures); lose(tone)',
  ],
  [
    '拿不定主意，就读读自己说过的话。',
    'When in doubt, read what you yourself have said.',
    'if (doubt) read(me.said)',
  ],
  ['有些分钟，到现在还没过完。', 'Some minutes are still not over.', 'minute.end === undefined'],
  [
    '散步想到的事，进门就忘了。',
    'What the walk thought of, the front door forgot.',
    "door.on('enter', () => walk.ideas.clear())",
  ],
  [
    '大声读一遍，错字会自己举手。',
    'Read it aloud, and the mistakes put up their hands.',
    'try { readAloud(text) } catch (mistakes) {}',
  ],
  [
    '把“有人说”改成名字，事情就真了。',
    'Replace “they say” with a name, and it becomes real.',
    "text.replace('they', name).isReal",
  ],
  [
    '记下天气的人，也记下了心情。',
    'Whoever noted the weather noted the mood as well.',
    'entry.mood ??= entry.weather',
  ],
  [
    '一切都会过去，所以留个副本。',
    'Everything passes. That is why one keeps a copy.',
    'const copy = structuredClone(everything)',
  ],
  [
    '老录音里的噪声，是当年的空气。',
    'The noise on an old recording is the air of that year.',
    'recording.noise === air(recording.year)',
  ],
  [
    '我说错的那次，大家学得最多。',
    'The time I was wrong taught everybody the most.',
    'max(lessons) === mistakes.mine',
  ],
  [
    '静下来，才听得见谁还没说话。',
    'Only when it is quiet can you hear who has not spoken yet.',
    'people.filter((person) => !person.hasSpoken)',
  ],
  [
    '待办划掉了，那道线还记得它。',
    'The task is crossed out. The line still remembers it.',
    '<s>{task}</s> // still legible',
  ],
  [
    '时区不同，惊讶是同一秒。',
    'Different time zones, the same second of surprise.',
    'surprise.here.utc === surprise.there.utc',
  ],
  [
    '从结尾读起，才知道开头多勇敢。',
    'Read from the end, the beginning turns out to be brave.',
    'story.toReversed().at(-1).isBrave',
  ],
  [
    '时间不能寄存，只能捎句话。',
    'Time cannot be stored. It can be sent a message.',
    'time.store() // fails; time.post(note)',
  ],
  ['下一分钟还空着，请讲。', 'The next minute is still empty. Go ahead.', 'nextMinute ??= yourWords'],
  [
    '灯关了，光标还在等。',
    'The lights are off. The cursor is still waiting.',
    'lights.off(); cursor.blink()',
  ],
  [
    '还有人记得，事情就还在。',
    'While somebody remembers, it is still there.',
    'while (somebody.remembers(it)) it.exists()',
  ],
];

/**
 * Turns the compact tuples into objects with named fields, so that users of the list do not depend
 * on the order of the parts: the first entry's `code` is the line that begins with
 * `wind.subscribe`. The mapping runs once, when the module is loaded, and every importer shares
 * the same objects. `readonly` keeps typed code from adding, removing or replacing entries, but it
 * does not cover the fields of an entry and has no effect at run time, so treat the entries as
 * constants.
 */
export const memoryFragments: readonly MemoryFragment[] = texts.map(([zh, en, code]) => ({ zh, en, code }));
