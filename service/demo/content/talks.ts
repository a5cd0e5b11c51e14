// Conversations of the last weeks. All people and companies in them are invented.
import { talkOf, type Talk } from './script';

/**
 * The two empty lines become pauses of three seconds before the next speaker; more empty lines in
 * a row would not make a pause longer. Take care when changing words in these talks: saidIn looks
 * for quoted pieces letter by letter and throws when no segment contains them.
 */
export const hutInterview = talkOf(`
Maya: Agnes, thank you for your time. The goal of this interview is to understand how guests of a mountain hut plan the next day.
Agnes: With pleasure. It's quiet now, they all left at seven.
Maya: How long have you been running the hut?
Agnes: Nineteen summers. Before that I was a nurse, which helps more than you'd think.

Maya: What do people do in the evening, after dinner?
Agnes: They put their phones on the window sill, because that's the only place with a signal. Then they look at the weather, and then they ask me.
Maya: Why do they ask you, when they have just read the forecast?
Agnes: Because the forecast is for the valley. I know that the wind comes over the saddle at noon, whatever the phone says.
Maya: So what would you want to tell them all at once?
Agnes: Three things. When to leave, which bridge is wet, and where there is water.
Maya: Could you write that down for us once a day?
Agnes: If it takes less than five minutes. After that the bread burns.

Maya: Do people ever change their plan because of you?
Agnes: Half of them. The other half I meet again in the evening, very tired.
Maya: Is there anything about walking apps that makes you angry?
Agnes: The stars. Somebody gives the hut two stars because it rained.
Maya: I can see that. Would it help if guests could only write about the path, and not about the hut?
Agnes: That would be the first app that I like.
Maya: We'll try that with three huts in spring. I'll write a first version by the end of next month.
Agnes: Good. And bring gloves, the window sill is cold.
`);

/**
 * Counts as Chinese in spite of Hutbound and Duanqiao, since one Chinese character is enough. The
 * user has to be written 玛雅 here, exactly as in user.calledInChinese; "Maya" would become the full
 * English name and no longer match the user of the talk.
 */
export const partnerMeeting = talkOf(`
玛雅: 陈立、苏婉，早上好，能听清楚吗？
陈立: 很清楚，早上好。
玛雅: 好，今天我们主要讨论云栈的古道数据怎么放进 Hutbound。
苏婉: 我先说一下现在的情况。我们已经整理了四十二条古道，其中三十条有完整的照片。
玛雅: 太好了，比上个月多了一倍。
陈立: 不过有一个问题，有些路段雨季会塌方，数据两个星期就过期了。
玛雅: 那谁来更新这些路段呢？
苏婉: 当地的护林员每个星期都会走一遍，他们可以用手机拍照。
陈立: 护林员的手机很旧，上传照片经常失败。
玛雅: 我们的应用可以先把照片存在手机里，有网络的时候再上传。
苏婉: 这样最好。

玛雅: 接下来说一下地图的语言。中国用户看中文，外国用户看什么？
陈立: 我觉得用拼音就够了，路牌上也是拼音。
苏婉: 我不同意，拼音看不出意思，"断桥"写成 Duanqiao，没有人知道前面的桥是断的。
陈立: 有道理，可是全部翻译要花很多时间。
玛雅: 那我们决定，危险的地方一定要翻译，其他地名用拼音。
苏婉: 好，我同意。
玛雅: 苏婉，你能在下周三之前把危险路段的名单发给我吗？
苏婉: 没问题，下周三之前发给你。
玛雅: 我会在这个星期五之前把上传照片的方案写好。
陈立: 我来联系黄山的护林员，请他们先试用两个星期。
玛雅: 还有一个风险，春节期间没有人走这些路，测试要在春节之前完成。
陈立: 对，时间比较紧。
玛雅: 那今天就到这里，谢谢大家，下次在杭州见。
苏婉: 杭州见，我请你喝龙井。
`);

/**
 * Ingrid speaks first, which changes nothing about the user: talkOf chooses her by the language of
 * the script, not by the order of the speakers.
 */
export const mentoring = talkOf(`
Ingrid: You look tired. Is it the release or the winter?
Maya: Both, I think. I'm the product manager of a walking app. And I haven't been on a mountain for six weeks.
Ingrid: That's a strange way to make a walking app.
Maya: I know. I feel bad when I tell the team to go home at five and then I write until ten.
Ingrid: What are you afraid would happen if you stopped at six?
Maya: That somebody decides something without me, and that it's wrong.
Ingrid: And when did that happen last?
Maya: Never, honestly. Tom and Priya decide better than I do when I'm not in the room.

Ingrid: So what do you want to change?
Maya: I want to have one evening a week without any screen.
Ingrid: Then say which one. Otherwise it's a wish and not a plan.
Maya: Wednesday. I'll tell Daniel tonight, he'll remember it better than I do.
Ingrid: Good. And what about the talk in spring? Are you going to say yes?
Maya: I'm scared of it. I've never spoken in front of six hundred people.
Ingrid: Nobody in that room knows what you forgot to say. Remember that.
Maya: That helps. Thank you, Ingrid. I'm really grateful for these hours.
`);

/**
 * One speaker throughout, and each line is still handed on as a line of its own. In "People need
 * one sentence: get off at the second stop" the colon stays in the text, because the one after
 * Maya comes first.
 */
export const voiceMemo = talkOf(`
Maya: Note to myself, on the way home from the harbour.
Maya: The ferry had no signal for forty minutes, and nobody on board knew where to get off for the coast path.
Maya: A map is not enough there. People need one sentence: get off at the second stop and follow the white posts.
Maya: I want to try that for all routes that begin at a ferry or a train. One sentence before the map.
Maya: I have to ask Priya whether there is room for it on the first page.
Maya: And my goal for this winter is to walk every one of these routes myself.
`);

/**
 * Pieces quoted from here have to be chosen with care, as saidIn takes the first match and minds
 * capitals: "the last kilometre" finds the line about making maps, not the one before it, which
 * begins with "The".
 */
export const keynote = talkOf(`
Noor: Good morning. I have spent nine years asking people how they got lost, and today I'll tell you what they answered.
Noor: The first thing they say is: I wasn't lost. I just didn't know where I was.
Noor: We looked at four hundred rescue reports. In three hundred of them the map was right and the person was looking at it.
Noor: So the question isn't whether the map is good. The question is what people see when they are cold, late and a little proud.

Noor: Let me start with the word late. Two thirds of all mistakes happen in the last hour before sunset.
Noor: People stop reading the map because they believe that they know the rest of the way.
Noor: My advice is simple: in the last hour, the map should speak first.

Noor: The second word is proud. Nobody turns around in front of friends.
Noor: Groups of five get lost more often than people who walk alone, because everybody thinks that somebody else is looking.
Noor: A good map makes turning around look like a plan. Call it the short route, and people take it.

Noor: The last kilometre is the most important one. It's where the car park, the dog and the dinner are, and where nobody looks at the ground.
Noor: If you make maps, please spend half of your time on the last kilometre.
Rui: Thank you, Noor. We have time for one question. Yes, over there.
Maya: Did you find anything that apps made worse?
Noor: Yes. The blue dot. It tells people where they are, so they stop asking where they are going.
Rui: What a sentence for the coffee break. Thank you very much.
`);

/**
 * The user is 玛雅 here although she doesn't say a word. Rui still gets his full name, because
 * fullNames is asked whatever the language is.
 */
export const oldRoadsTalk = talkOf(`
陈立: 大家好，我是云栈地图的陈立，今天我主要讲怎么把一条一千年的古道放进手机里。
陈立: 首先，什么是古道？古道是指以前商人和挑夫走的石板路，很多已经没有人走了。
陈立: 我们在浙江和安徽走了四十二条古道，一共六百多公里。
陈立: 最难的不是走路，是找路。很多地方草比人还高。
陈立: 后来我们发现，最好的地图在村里老人的记忆里。
陈立: 所以我们先和老人聊天，把他们说的地名录下来，再去山上找。

陈立: 举个例子，有一个地方叫"三碗水"，地图上什么都没有。
陈立: 老人说，以前挑夫走到那里要喝三碗水，因为后面两个小时没有水喝。
陈立: 现在我们的地图上写着：请在这里把水壶装满。
陈立: 这就是古人留给我们的提醒。

陈立: 最后，我想说一个问题。路修好了，人多了，石板就坏了。
陈立: 我们决定不公开最脆弱的三条古道，等石板修好再说。
Rui: 谢谢陈立。有一个问题：怎么保护这些老人的录音？
陈立: 录音属于村子，我们只保存地名，不保存故事，除非他们同意。
`);

/** Goes on while the conference is open. */
export const liveFromTheRidge = talkOf(`
Elin: Hello from the ridge above the Skar hut. Can you hear me in the hall?
Rui: Loud and clear, Elin. Six hundred people are waving at you.
Elin: We have minus four degrees and fog, so you can see exactly what I want to talk about: nothing.
Elin: Behind me there should be a cairn, thirty metres away. I can't see it.
Rui: What do you do now?
Elin: I stop. I look at the map. And then I look for something long that I can follow.
Elin: There is a fence on my left, and it goes all the way down to the lake.
Rui: How long does the battery of your phone last up there?
Elin: It was full at breakfast, and now it's at sixty per cent. That's why I keep it under my jacket.
`);

/**
 * An entry must stay on one line, or talkOf would take the rest for a line without a speaker and
 * throw. A single Chinese character would give the whole survey the Chinese pace. The length
 * should not become a multiple of 5, the step used below: of ten entries just two would ever be
 * picked.
 */
const findings = [
  'Fine.',
  'The paint is fading.',
  'Good, and easy to see.',
  'Somebody has put a sticker on it.',
  'It leans a little, but it holds.',
  'There is moss on the north side.',
  'Fresh paint, very good.',
];

/** Two people look at every post along a path: as long as such a day is, and longer than `lines` lines. */
export function waymarkSurvey(lines: number): Talk {
  // Each post gives at least three lines, so a third of the wanted number, rounded up, is enough,
  // and the six fixed lines around them make the talk longer than asked. For 100 that is 34 posts
  // with 102 lines, 108 in all. Zero gives no posts and leaves the fixed lines.
  const posts = Array.from({ length: Math.ceil(lines / 3) }, (_, index) => {
    // Counts from 1, as people do. Starting at 0 would also make the very first post a missing
    // one, since 0 leaves no remainder.
    const post = index + 1;
    // Has to come before the next check: 943 is divisible by both 41 and 23, and there the missing
    // post wins. The closing words speak of four missing waymarks, which fits 164 to 204 posts, so
    // a value of lines from 490 to 612.
    if (post % 41 === 0)
      return `Maya: Number ${post}?\nRui: It's gone. There is only a hole.\nMaya: Rui, can you order a new number ${post} by Friday?\nRui: Yes, I'll do that.`;
    // Breaks the routine with a distance, counting 0.08 kilometres for each post: number 23 gives
    // 1.84, spoken as 1.8, and number 46 gives 3.7. Rui names the number here because Maya doesn't
    // ask for it.
    if (post % 23 === 0)
      return `Maya: How far are we?\nRui: ${(post * 0.08).toFixed(1)} kilometres. Number ${post} stands right at the stream.\nMaya: It's beautiful here.`;
    // Reached by ordinary posts alone, so number 92, though divisible by 4, has no photo: it is a
    // multiple of 23 and has already returned.
    const photo = post % 4 === 0 ? 'I have a photo.' : 'Okay.';
    // Steps of 5 through seven findings share no factor, so seven ordinary posts in a row get
    // seven different answers. Number 8 gives 40 % 7 = 5, the moss, and a photo.
    return `Maya: Number ${post}?\nRui: ${findings[(post * 5) % findings.length]}\nMaya: ${photo}`;
  });
  // The posts are joined without empty lines, so the survey runs on with no long pause until the
  // one before the closing words. Nothing is kept between calls: each one writes and records the
  // whole talk again.
  return talkOf(`
Maya: The goal of this survey is to check every waymark between the harbour and the lighthouse.
Maya: I read the number, Rui says how it looks, and the phone writes it down.
${posts.join('\n')}

Maya: That was the last one. So four waymarks are missing, and the northern half of the path needs fresh paint before summer.
Rui: The most important one is the missing waymark at the cliff, because the old path ends in the air there.
Maya: We've decided to close the cliff path until the new waymark stands.
Rui: Let's have a coffee at the lighthouse.`);
}
