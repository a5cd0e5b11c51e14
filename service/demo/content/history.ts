// What a busy person says and notes in five months, the latest first: short meetings, thoughts, links.
import { talkOf, type Talk } from './script';

/**
 * A conversation with its name. The title has to travel next to the talk because talkOf records
 * each script with an empty one. There is no date: the place in the list is all that tells when a
 * meeting was, so a new one goes where its age puts it, with the latest at the top.
 */
export interface ShortMeeting {
  /**
   * Not seen by talkOf, so it may be in another language than the script without changing the pace
   * of the talk or who counts as the user.
   */
  title: string;
  /**
   * Holds the recorded segments and their length in milliseconds; the script itself is not kept.
   * Speakers listed in fullNames are recorded under their full name, so Tom becomes Tom Okafor,
   * while Kofi, Marta and Helena have no entry and stay as they are written.
   */
  talk: Talk;
}

/**
 * Parses the script at once, so the meetings below are recorded while the module loads, and a line
 * without a speaker, a colon and words throws and makes the import fail. The line break after the
 * opening backtick does no harm, because talkOf trims the script. A name ends at the first colon:
 * in "Maya: Then that's decided: everything that helps" the second colon stays in the words. One
 * Chinese character anywhere switches the whole script to 4.5 characters a second instead of 14
 * and makes 玛雅 the user.
 */
const meeting = (title: string, script: string): ShortMeeting => ({ title, talk: talkOf(script) });

/** About one a week. */
export const shortMeetings: ShortMeeting[] = [
  meeting(
    'Morning round',
    `
Maya: Morning. What is everybody working on this week?
Tom: The fog card. The text is on the phone now, the map around it comes tomorrow.
Priya: I'm drawing the big buttons. They have to work with gloves.
Maya: Should we test them outside?
Priya: Yes, on Thursday, if it's cold enough.
Maya: Good. I'll bring tea.`,
  ),
  meeting(
    'Support: what people write',
    `
Jonas: We got sixty emails this week. Most of them ask why the map is empty in the mountains.
Maya: Because they never downloaded it?
Jonas: Exactly. They think that the app does it by itself.
Maya: Then it should. We've decided to download the map as soon as somebody saves a route.
Jonas: That would save me forty emails a week.`,
  ),
  meeting(
    '和苏婉的电话',
    `
苏婉: 玛雅，危险路段的名单我整理好了，一共十七个地方。
玛雅: 谢谢，比我想的多。最危险的是哪一个？
苏婉: 是断桥，去年冬天就没有了，可是老地图上还有。
玛雅: 那我今天就把断桥从地图上去掉。
苏婉: 好，我明天再检查一遍其他的地方。`,
  ),
  meeting(
    'Pricing, second try',
    `
Maya: I don't want to sell safety. The fog card has to be free.
Jonas: And what do people pay for?
Maya: For planning. Whoever plans ten routes a year can pay for the app.
Tom: I agree. Nobody should need a card number on a mountain.
Maya: Then that's decided: everything that helps in an emergency is free.`,
  ),
  meeting(
    'Coffee with Priya',
    `
Priya: I've been thinking about leaving the big city.
Maya: Really? I'd miss you at the office, but I understand it so well.
Priya: My parents are getting older, and I want to be closer to them.
Maya: You can work from anywhere. I'm glad that you told me early.
Priya: Thank you. I was afraid you'd be disappointed.
Maya: Not at all. I'm happy for you.`,
  ),
  meeting(
    'Offline search: how it could work',
    `
Tom: I have an idea for offline search. We only keep the names of huts, springs and passes.
Maya: How big would that be?
Tom: Three megabytes for the whole Alps.
Maya: Three? Why didn't we do that last year?
Tom: Because last year we wanted to find restaurants as well.
Maya: Let's try it with one region first.`,
  ),
  meeting(
    'Release check',
    `
Maya: Are we ready for the release on Thursday?
Tom: Almost. The map still flickers on old phones.
Maya: What happens if we wait a week?
Jonas: Then the holidays begin and nobody reads the news.
Maya: I think we should wait anyway. A flickering map makes people nervous.
Tom: Good. I'll have it fixed by Monday.`,
  ),
  meeting(
    'Interview with a candidate',
    `
Maya: What was the last thing you made that you were proud of?
Kofi: A bus timetable for my village. Eleven people use it, and my grandmother is one of them.
Maya: I like that. How did you find out what she needs?
Kofi: I watched her. She never looked at the times, only at the word "next".
Maya: Would you like to do the same with people who walk?
Kofi: Very much.`,
  ),
  meeting(
    'Huts in the north',
    `
Lena: Nine huts want to send us their news every evening.
Maya: Only nine? We wrote to forty.
Lena: The others are closed until summer, so nobody reads their mail.
Maya: Can you write to them again in May?
Lena: Yes, I'll do that in May.`,
  ),
  meeting(
    '周会：古道照片',
    `
陈立: 这个星期护林员发来了两百张照片。
玛雅: 照片清楚吗？
陈立: 大部分很清楚，可是有二十张没有位置。
玛雅: 为什么没有位置？
陈立: 因为他们把定位关了，这样手机更省电。
玛雅: 我明白了。我们决定，拍照的时候只定位一次。`,
  ),
  meeting(
    'A complaint, and what we learnt',
    `
Jonas: A father wrote that his children had to wait two hours in the rain, because the bus on our map doesn't run in winter.
Maya: That's awful. I feel sorry for them.
Jonas: I called him. He isn't angry any more, he only wants it to be corrected.
Maya: Where do the bus times come from?
Tom: From a file that we loaded in June.
Maya: Then we load it every night from now on. Tom, can you do that this week?
Tom: Yes, it's a small change.`,
  ),
  meeting(
    'Numbers of the month',
    `
Jonas: Eleven thousand people planned a walk last month, four thousand of them for the first time.
Maya: Where do they come from?
Jonas: Most of them from friends. Only a few from advertising.
Maya: Then we should make it easier to walk together.
Priya: A shared route with one meeting point. I can draw that.`,
  ),
  meeting(
    'Design review: the first page',
    `
Priya: I took everything away except one question: where do you want to walk?
Maya: It's beautiful. But where does the weather go?
Priya: Under the answer. Nobody needs the weather before there is a place.
Tom: I'd keep it on top. I look at the weather first.
Maya: You are a climber, Tom. Let's ask five people who aren't.`,
  ),
  meeting(
    'Call with the mapping agency',
    `
Maya: We'd like to use your elevation data for one more year.
Marta: That's possible. The price depends on the number of users.
Maya: Could it depend on the area instead? Our users walk in the same valleys again and again.
Marta: I have to ask. You'll hear from me next week.
Maya: Thank you, that would help us a lot.`,
  ),
  meeting(
    'After the trade fair',
    `
Jonas: Three hundred people tried the app at our table.
Maya: What did they ask?
Jonas: Whether it works offline. Every single one of them.
Maya: Then that's the first sentence on our home page.
Priya: I'll change the picture as well. A phone in a cloud, not on a beach.`,
  ),
  meeting(
    'Planning the summer',
    `
Maya: What do we want to be proud of at the end of the summer?
Tom: That nobody has to think about downloading any more.
Priya: That my mother can plan a walk with it.
Jonas: That I get fewer emails.
Maya: I like all three. I'll write all three on the wall.`,
  ),
  meeting(
    '和周敏吃饭',
    `
周敏: 我的学生很喜欢你们的潮汐图。
玛雅: 真的吗？我太高兴了。
周敏: 有一个孩子问，为什么地图上没有沙子的颜色。
玛雅: 这个问题问得好，我要告诉我们的设计师。
周敏: 下个月来我们学校讲一次课，怎么样？
玛雅: 好，我一定来。`,
  ),
  meeting(
    'First aid course',
    `
Helena: What do you do first when somebody has fallen?
Maya: I check that I'm safe myself.
Helena: Very good. And then?
Maya: I talk to the person, and I call for help.
Helena: Most people forget the first part. That's how one accident becomes two.`,
  ),
  meeting(
    'Team lunch on the hill',
    `
Maya: Did you know that you can see the office from here?
Tom: Only because the light is still on.
Jonas: That's me, sorry.
Maya: Thank you all for this month. I'm proud of what we've made.
Priya: And I'm proud that we closed the laptops today.`,
  ),
  meeting(
    'Crash on old phones',
    `
Tom: I found it. The map crashes when somebody turns the phone while it loads.
Maya: How many people does it affect?
Tom: One in a hundred, every day.
Maya: Then that comes first. Everything else can wait until Wednesday.
Tom: I'll send a corrected version tonight.`,
  ),
];

/**
 * Shared by the notes written by hand and the generated walk log, so the same code can read both
 * lists. It has no date, so a list tells no more about time than its order does.
 */
export interface Note {
  /** A reflection is about the user, a note about the world. */
  type: 'note' | 'reflection';
  /**
   * Plain words in the notes written by hand. In the walk log it is put together from distance and
   * place, as in "3.0 km: the harbour".
   */
  title: string;
  /**
   * May run over several lines, parted by \n, and may hold Markdown lists: the packing list has
   * five lines, two of them ticked with [x]. Code that shows a note can't count on a single
   * sentence, nor on a single language.
   */
  text: string;
}

/**
 * Sets the type so that the entries below need just a title and a text. The return type Note keeps
 * 'note' a literal; as a plain string it would not fit the union. This has to stand above notes
 * and walkLog, because both call it while the module loads, and a const can't be used before its
 * line has run.
 */
const note = (title: string, text: string): Note => ({ type: 'note', title, text });
/**
 * Differs from note in the type alone. Which of the two an entry is made with is therefore the
 * whole decision about how it is classed; nothing looks at the text to check it.
 */
const reflection = (title: string, text: string): Note => ({ type: 'reflection', title, text });

/** Several a week. */
export const notes: Note[] = [
  note('Gloves', 'The buttons of the fog card have to be as large as a thumb in a glove. 14 mm, says Priya.'),
  reflection(
    'Wednesday without a screen',
    'We cooked soup and talked until ten. I had forgotten how quiet the kitchen can be. I want to keep this evening free every week.',
  ),
  note(
    'Packing list for Tromsdal',
    '- [x] Wool socks\n- [x] Headlamp\n- [ ] Spare battery for the phone\n- [ ] Paper map, just in case\n- [ ] Chocolate for Elin',
  ),
  note('龙井', '苏婉说，龙井要用八十度的水泡，太热了会苦。'),
  note(
    'A sentence from the ferry',
    '“You can’t miss it” is the most dangerous sentence in the mountains. Use it in the talk.',
  ),
  reflection(
    'Why I walk',
    'I love walking alone early in the morning, before anybody can ask me anything. I think best when my feet know the way.',
  ),
  note('Books to read', '- The map that lied\n- A short history of fog\n- 山里的邮差'),
  note(
    'Idea: quiet routes',
    'Show how many people are on a path by colour, and let everybody choose the quiet one.',
  ),
  note(
    'Doctor',
    'I’m allergic to walnuts. Tell the hut in Tromsdal before we arrive. The next check is in spring.',
  ),
  reflection('今天的心情', '今天很累，但是很开心。我喜欢和陈立他们一起工作，他们做事又快又认真。'),
  note(
    'Meeting rule',
    'If nobody can say what the meeting is for, it is cancelled. Worked three times this month.',
  ),
  note('Wi-Fi at the lighthouse', 'There is none, and that is the best thing about it.'),
  note(
    'Names for the fog card',
    'Fog card, lost card, five steps, calm card. Jonas likes “calm card”, everybody else says fog card.',
  ),
  reflection(
    'Half a year in Lisbon',
    'I live in Lisbon. I still take the wrong tram. My neighbour waves from her window every morning, and I wave back.',
  ),
  note('给妈妈打电话', '周日晚上给妈妈打电话，问她膝盖好了没有。'),
  note(
    'Numbers to remember',
    'A mile of fence is cheaper than an hour of helicopter. About forty times, says Elin.',
  ),
  note(
    'Colours for water',
    'Streams you can cross: light blue. Streams you can’t: dark blue with a white edge.',
  ),
  reflection(
    'About patience',
    'Tom needed three weeks for something that I wanted in three days, and it is so much better than what I had wanted.',
  ),
  note('Train to Porto', 'Seat by the window, left side, for the sea. Leaves from platform two.'),
  note('Question for Noor', 'Do people with a paper map turn around earlier than people with a phone?'),
  note(
    'Recipe for the hut',
    'Lentils, carrots, smoked paprika, a lot of lemon. For nine people: one kilo of lentils.',
  ),
  note('中文学习', '"绕路"的意思是 detour，"迷路"的意思是 to get lost。两个词都很有用。'),
  reflection(
    'After the first big talk',
    'My hands were shaking for two minutes, and then I saw Ingrid in the third row. I’m grateful that she came.',
  ),
  note('Shoes', 'Resole the brown boots before winter. The shop by the market does it in four days.'),
  note(
    'Kofi starts on Monday',
    'Buy a plant for his desk, show him the coffee machine, and don’t schedule anything.',
  ),
  note('What the map must never do', 'Ask a question while somebody is standing on a ledge.'),
  note(
    'Birthday present for Daniel',
    'A compass that is older than both of us. The dealer in the old town has one.',
  ),
  reflection(
    'Saying no',
    'I said no to a project that would have paid our bills for two years. It would have shown advertising on summits. I slept well.',
  ),
  note(
    'Tide table',
    'The beach path is closed two hours before and after high water. Put it into the app, not on a sign.',
  ),
  note('Photos for the home page', 'Rain, fog, wet shoes. No sunsets, everybody has sunsets.'),
];

/**
 * A page with its text already in place, so the content can be used without loading the address.
 */
export interface Link {
  /**
   * Both kinds carry the same fields, so this is the one reliable way to tell them apart. The
   * titles and addresses follow no rule that code could lean on.
   */
  type: 'link' | 'feed';
  title: string;
  /**
   * A plain string that nothing here parses or checks, so a typing mistake would not show up when
   * the module loads. The entries below stay on the reserved example domains, which belong to no
   * real site.
   */
  address: string;
  /**
   * A short passage of two to four sentences, in the language of the title.
   */
  text: string;
}

/**
 * The type on the list is needed: without it TypeScript would widen each type field to string, and
 * the entries would no longer fit Link.
 */
export const links: Link[] = [
  {
    type: 'link',
    title: 'How mountain huts will get their weather reports',
    address: 'https://www.example.org/huts/weather-reports',
    text: 'A warden writes three lines every evening, and hikers in the next valley read them at breakfast. The huts share one antenna. It costs less than a broken window.',
  },
  {
    type: 'feed',
    title: 'Trail news: bridge at Lune closed',
    address: 'https://news.example.org/trails/lune-bridge',
    text: 'The bridge over the Lune is closed until spring. Walkers have to use the ford two kilometres further up, which is not possible after heavy rain.',
  },
  {
    type: 'link',
    title: '古道上的石板为什么会断',
    address: 'https://www.example.com/zh/stone-paths',
    text: '石板下面的泥土被雨水冲走以后，石板就会断。修路的人先修排水沟，再修石板。',
  },
  {
    type: 'link',
    title: 'Maps for people who can’t read maps',
    address: 'https://www.example.net/articles/maps-for-everyone',
    text: 'One in five adults can’t find north on a map. The article shows drawings that work for them: landmarks instead of lines, and only one decision at a time.',
  },
  {
    type: 'feed',
    title: 'Rescue report of the month',
    address: 'https://news.example.org/rescue/monthly',
    text: 'Forty-one calls, thirty of them in the last two hours of daylight. The most common reason was a path that looked shorter than it was.',
  },
];

/**
 * The walk log goes through these seven in order and starts again. The number of places matters:
 * distances repeat after 11 walks and places after 7, so a pair of both comes back after 77, and
 * the 48 titles all differ. With eleven places the two would move in step, and titles would repeat
 * from the twelfth walk on.
 */
const walks = [
  'the harbour',
  'the old fort',
  'the river',
  'the pine wood',
  'the market',
  'the lighthouse',
  'the cliff',
];
/**
 * Taken in turn, so the same weather is back after five walks. Each entry is a whole sentence with
 * its own full stop, because a sight is put behind it with just a space between.
 */
const weather = [
  'Light rain.',
  'Fog until nine.',
  'Cold and clear.',
  'Wind from the sea.',
  '小雨，空气很好。',
];
/**
 * These follow the weather whatever its language, so a note can be mixed: index 4 gives "小雨，空气很好。
 * The bakery was already open." An entry therefore has to make sense after any kind of weather.
 */
const sights = [
  'A heron stood on the pier and did not care about me.',
  'Two children asked me the way, and I knew it.',
  'The bakery was already open.',
  '路上只有我一个人。',
  'Somebody has painted the bench blue.',
  'I walked the last part without looking at the map.',
];

/** What the user notes after each walk. */
export const walkLog: Note[] = Array.from({ length: 48 }, (_, index) => {
  // The remainder stays between 0 and 6, so index 9 gives 2, the river. That is why the
  // exclamation mark is justified: it tells the compiler that a place is there, which holds as
  // long as walks is not empty.
  const place = walks[index % walks.length]!;
  // Spreads the distances from 3.0 to 9.0 in steps of 0.6 without any chance involved, so the log
  // is the same after each start. Multiplying by 7 before the remainder makes neighbours jump
  // instead of climb: index 0, 1, 2 and 3 give 3.0, 7.2, 4.8 and 9.0. toFixed returns a string,
  // which keeps the ".0" and hides rounding errors of the sum.
  const kilometres = (3 + ((index * 7) % 11) * 0.6).toFixed(1);
  // Within six walks each sight comes up once, and the Math.floor part shifts the order by one for
  // the next six: 0, 5, 4, 3, 2, 1 and then 1, 0, 5, 4, 3, 2. Texts can still repeat: index 5 and
  // index 20 both bring light rain and the two children. The titles keep them apart, "4.2 km: the
  // lighthouse" and "7.8 km: the cliff".
  return note(
    `${kilometres} km: ${place}`,
    `${weather[index % weather.length]} ${sights[(index * 5 + Math.floor(index / 6)) % sights.length]}`,
  );
});
