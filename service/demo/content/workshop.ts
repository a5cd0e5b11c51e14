// A workshop that is a lesson first and a meeting afterwards, so that its minutes have a use for every kind of section.
import { talkOf } from './script';

/**
 * Each spoken line is a name, a colon and what is said, and blank lines part the topics. The
 * wording is relied on elsewhere: workshopSuggestions quotes three of these sentences word for
 * word as evidence, so a change here needs the same change there. The numbers have to agree too:
 * 60 - 11 gives the 49 degrees, 210 - 11 the 199, and a course that is 11 degrees off misses by
 * about 190 metres per kilometre. As this is a template literal, apostrophes need no escape, but a
 * backtick would end the text.
 */
export const workshop = talkOf(`
Maya: Morning, everyone. The goal today is simple: learn from Elin how people find their way in fog, and then decide what Hutbound should do for them.
Maya: Elin Aasen has led the mountain rescue team in Tromsdal for eleven years. Elin, thank you for coming.
Elin: Thank you. I'm happy when an app asks us before the accident, and not after it.
Maya: Lena is still on the train, she'll join us later. And Victor from support can't come, he's ill.

Elin: Let me start with a real night. Last October two walkers left the Skar hut at two in the afternoon, in good weather.
Elin: At half past three the fog came in. By four o'clock they couldn't see the next cairn.
Elin: At twenty to five they left the path to go straight down, because down felt safe.
Elin: They called us at ten past six. We found them at a quarter to ten, four hundred metres from the hut.
Priya: Four hundred metres? So they had walked in a circle?
Elin: Almost everybody does. Without something to look at, people drift to one side, and half an hour later they are back where they were.
Tom: Didn't they have a map?
Elin: They had a phone with a map that needed a connection, and there's no signal in that valley.

Elin: So, the first idea. A bearing is the angle between north and the direction you want to walk, counted clockwise in degrees.
Elin: East is ninety degrees, south is a hundred and eighty.
Elin: The second idea is declination. That's the angle between true north, where the map points, and magnetic north, where the needle points.
Elin: Where we work it's about eleven degrees to the east. It changes a little every year, so please don't write it into the app for ever.
Elin: The third idea is a handrail. That's something long in the landscape that you can follow without thinking: a stream, a fence, the shore of a lake.
Elin: And the last one is a backstop. That's something that tells you that you have gone too far, like a road behind the forest.
Jonas: Can you show us one with numbers? I'm lost already, and I'm in a meeting room.
Elin: Sure. You stand at the Skar hut, and on the map the bridge lies at sixty degrees.
Elin: The declination is eleven degrees east. So you take it away from the bearing on the map.
Elin: Sixty minus eleven: you set the compass to forty-nine degrees.
Elin: If you forget that, you miss the bridge by almost two hundred metres for every kilometre.
Tom: Two hundred metres is the whole width of that valley.
Elin: Exactly. Now you do one. The map says two hundred and ten degrees, same place. What do you set?
Priya: A hundred and ninety-nine?
Elin: Perfect.

Elin: When the fog comes, there is an order in which we want people to do things. First, stop. Nobody should walk while they are thinking.
Elin: Then look at the map. Do you know where you are?
Elin: If you do, take a bearing to the nearest handrail and follow it.
Elin: If you don't, go back to the last point that you were sure of, as long as you can see the path.
Elin: And if you can't see the path either, stay where you are, put on everything warm and call for help.
Maya: That's five steps. Could the app walk people through them?
Elin: Please do. But one step at a time, in big letters. Cold and fear make people stupid, me included.

Tom: What do people carry out there? Paper, a phone, a watch?
Elin: All of them. A paper map needs no battery, but you have to know where you are, and in rain it lasts one afternoon.
Elin: A phone shows you where you are, but in the cold its battery is empty after about four hours.
Elin: A watch holds a whole weekend, but the picture is too small to plan anything on it.

Maya: Okay, let's talk about Hutbound. What do we build before the snow comes?
Priya: I'd build the five steps as a fog card. One tap on the lock screen, no menu.
Tom: It has to work offline. So the text, the last position and the map around it must be on the phone.
Jonas: And a compass with the declination already taken away?
Tom: The phone knows the declination, that's a day of work.
Elin: Be careful there. Phone compasses are off by twenty degrees next to a car or a magnet.
Tom: Then we show a warning when the needle jumps.
Maya: Good. We've decided to ship the fog card and the corrected compass in the next release, because most people get lost in the first snow.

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

Tom: There's one thing that blocks us. Our licence for the elevation data runs out next month, and without it there are no contour lines.
Maya: I'll call the mapping agency tomorrow.
Elin: A question from me. Who tells people when a bridge is gone?
Tom: The wardens report it, and we change the map within two days.
Elin: And those who have already downloaded the old map?
Tom: Hm. Nobody tells them, at the moment.
Elin: If you remember one thing from me: the mountain doesn't care how good your app is. Turn around early.
Maya: That's the first sentence of the fog card. Thank you, Elin. This was worth more than a month of meetings.
`);
