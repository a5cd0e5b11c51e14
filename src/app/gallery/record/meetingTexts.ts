// A planning meeting, with its notes. A line of speech is "Speaker: words", a note names the line that it was made from:
// "12 point | words". Structured notes carry their JSON.
interface MeetingText {
  /** Who the signed-in user is. */
  self: string;
  lines: string;
  notes: string;
}

const english: MeetingText = {
  self: 'Maya',
  lines: `
Maya: Okay, let's talk about Hutbound. What do we build before the snow comes?
Priya: I'd build the five steps as a fog card. One tap on the lock screen, no menu.
Tom: It has to work without a network. So the text, the last position and the map around it must be on the phone.
Tom: Three megabytes a valley, I've checked.
Jonas: And a compass with the declination already taken away?
Tom: The phone knows the declination, that's a day of work.
Elin: Be careful there. Phone compasses are off by twenty degrees next to a car or a magnet.
Tom: Then we show a warning when the needle jumps.
Maya: Good. We ship the fog card and the corrected compass in the next release, because most people get lost in the first snow.
Jonas: I'd like a button that calls the rescue team with one tap.
Elin: No, please. We get false alarms from watches every weekend, and each of them takes six people out of bed.
Jonas: But when somebody really needs it, every minute counts.
Elin: Then let them hold the button for five seconds. Nobody does that by accident.
Jonas: Five seconds are fine.
Maya: Then that's settled: the emergency button has to be held for five seconds.
Tom: Do we send the position with the call? I'd ask first. People should know what they share.
Priya: I'd send it. Nobody reads a consent text in a snowstorm.
Maya: Let's not decide that today. I want to hear a lawyer first.
Tom: One risk is the cold. If the battery dies after four hours, the fog card dies with it.
Elin: So warn them early. At thirty per cent, not at five.
Maya: Tom, can you measure what the fog card costs in the cold?
Tom: I've started already. There are two phones in the freezer, I'll have numbers on Thursday.
Priya: I'll draw the fog card by Friday and test it with gloves.
Maya: Then let's meet again next Thursday at ten and look at the drawings.
Jonas: I'll ask three rescue teams whether they would read what Hutbound tells people, by the end of next week.
Maya: And I'll talk to a lawyer about sharing positions.
Lena: Sorry, the train was late. Did I miss the part about the translations?
Maya: No. Lena, can you have the five steps translated into Norwegian and Chinese?
Lena: The Norwegian text is done, I did it on the train. The Chinese one takes until next Wednesday.
Jonas: And the leaflet for the huts? Do we still print it?
Maya: No, forget the leaflet. Nobody takes paper from a hut.
`,
  notes: `
2 title | Hutbound before the first snow
3 point | What to build for people who are caught by fog, and in which order.
4 section_heading | Fog card
5 point | Five steps, one at a time, one tap from the lock screen. It works **without a network**.
8 point | The compass shows true north. Next to a car or a magnet it is off by up to 20°, so a jumping needle brings a warning.
9 point | Ships in the next release, together with the corrected compass.
12 section_heading | Emergency button
13 point | One tap would wake six people for every false alarm.
15 point | Decided: it has to be held for **five seconds**.
18 point | Open: whether the position is sent without asking. Maya hears a lawyer first.
20 section_heading | Cold
21 table | {"caption":"","headers":["Battery","What happens"],"rows":[["30 %","Early warning"],["5 %","Too late to turn back"]]}
22 point | Tom has two phones in the freezer; numbers on Thursday.
24 section_heading | Next steps
26 timeline | {"label":"Until the next meeting","nodes":[{"label":"Thursday","description":"Battery numbers from the freezer (Tom)"},{"label":"Friday","description":"Fog card, drawn and tried with gloves (Priya)"},{"label":"Next Wednesday","description":"Chinese translation (Lena)"}]}
`,
};

const chinese: MeetingText = {
  self: '林薇',
  lines: `
林薇: 好，我们来聊聊下雪之前要做什么。
陈立: 我想先做一张“起雾卡”，把五个步骤放上去，锁屏上点一下就能打开，不用翻菜单。
周敏: 山里没有信号，所以文字、最后的位置和周围的地图都要存在手机里。
周敏: 我查过，一条山谷大约三兆。
苏婉: 指南针能不能直接把磁偏角扣掉？
周敏: 手机本来就知道磁偏角，一天就能做完。
陈立: 这里要小心，手机靠近汽车或者磁铁的时候，会差二十度。
周敏: 那指针乱跳的时候，我们就给一个提醒。
林薇: 好，起雾卡和修正后的指南针放进下个版本，因为大多数人都是在第一场雪里迷路的。
苏婉: 我还想要一个按钮，点一下就能呼叫救援队。
陈立: 千万别。手表每个周末都在误报，每次都要把六个人从床上叫起来。
苏婉: 可是真出事的时候，每一分钟都很要紧。
陈立: 那就让他们按住五秒，没有人会不小心按住五秒。
苏婉: 五秒可以。
林薇: 那就这么定了：紧急按钮要按住五秒。
周敏: 呼叫的时候要不要带上位置？我觉得应该先问一下，别人得知道自己分享了什么。
苏婉: 我会直接发。暴风雪里没有人会看授权说明。
林薇: 今天先不决定，我想先问问律师。
周敏: 还有一个风险是低温。电池撑不过四个小时，起雾卡也就跟着没了。
陈立: 所以要早点提醒，在百分之三十的时候，而不是百分之五。
林薇: 周敏，你能不能测一下，低温下起雾卡要耗多少电？
周敏: 已经在测了，冰柜里放着两台手机，周四出结果。
陈立: 我周五之前把起雾卡画出来，戴着手套试一遍。
林薇: 那我们下周四上午十点再碰一次，一起看设计稿。
苏婉: 我去问三支救援队，看他们愿不愿意审一遍我们写的内容，下周末之前给答复。
林薇: 位置共享的事，我去找律师。
陈立: 五个步骤的英文翻译，下周三能给你们。
苏婉: 那给山屋准备的传单还印吗？
林薇: 不印了，没有人会从山屋里拿纸走。
`,
  notes: `
2 title | 第一场雪之前
3 point | 为起雾时被困的人做什么，先做哪一件。
4 section_heading | 起雾卡
5 point | 五个步骤，一次只看一步，锁屏上点一下就能打开，**没有信号也能用**。
8 point | 指南针直接显示真北。靠近汽车或磁铁时可能差 20°，指针乱跳就给出提醒。
9 point | 和修正后的指南针一起放进下个版本。
12 section_heading | 紧急按钮
13 point | 点一下就呼叫的话，每次误报都要叫醒六个人。
15 point | 已决定：要**按住五秒**。
18 point | 待定：是否不经询问就发送位置，林薇先咨询律师。
20 section_heading | 低温
21 table | {"caption":"","headers":["剩余电量","会怎样"],"rows":[["30%","提前提醒"],["5%","已经来不及返回"]]}
22 point | 冰柜里放着两台手机，周四出结果。
24 section_heading | 下一步
26 timeline | {"label":"下次碰面之前","nodes":[{"label":"周四","description":"冰柜里的耗电结果（周敏）"},{"label":"周五","description":"起雾卡设计稿，戴手套试过（陈立）"},{"label":"下周三","description":"英文翻译（陈立）"}]}
`,
};

export function meetingTextFor(language: string): MeetingText {
  return language.startsWith('zh') ? chinese : english;
}
