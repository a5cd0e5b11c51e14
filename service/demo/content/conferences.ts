// The programmes of a few invented conferences, as days around today.

export interface Speaker {
  name: string;
  affiliation: string;
  title: string;
}

/**
 * Each key is the word by which a programme line names its speaker, so it must hold no space:
 * `programme` splits the names at spaces. `satisfies` checks each entry against Speaker and still
 * keeps the exact keys, so that `speakers.elin` compiles below and a misspelt key there does not.
 */
const speakers = {
  noor: { name: 'Noor Haddad', affiliation: 'Institute for Wayfinding', title: 'Professor of Psychology' },
  elin: { name: 'Elin Aasen', affiliation: 'Tromsdal Mountain Rescue', title: 'Head of Operations' },
  chen: { name: '陈立', affiliation: '云栈地图', title: '联合创始人' },
  su: { name: '苏婉', affiliation: '云栈地图', title: '数据主管' },
  zhou: { name: '周敏', affiliation: '舟山实验中学', title: '地理老师' },
  maya: { name: 'Maya Lindqvist', affiliation: 'Hutbound', title: 'Product Lead' },
  tom: { name: 'Tom Okafor', affiliation: 'Hutbound', title: 'Engineering Lead' },
  priya: { name: 'Priya Raman', affiliation: 'Hutbound', title: 'Product Designer' },
  rui: { name: 'Rui Tavares', affiliation: 'Atlantic Paths', title: 'Host' },
  agnes: { name: 'Agnes Morel', affiliation: 'Refuge de la Selle', title: 'Hut Warden' },
  kenji: { name: 'Kenji Mori', affiliation: 'Contour Works', title: 'Cartographer' },
  ada: { name: 'Ada Nwosu', affiliation: 'Open Elevation Trust', title: 'Chief Technology Officer' },
  luc: { name: 'Luc Berger', affiliation: 'Alpine Transit', title: 'Head of Data' },
  ines: { name: 'Inês Duarte', affiliation: 'Town of Vila Serena', title: 'Mayor' },
  samir: { name: 'Samir Patel', affiliation: 'Slow Maps', title: 'Founder' },
  greta: { name: 'Greta Holm', affiliation: 'Nordic Weather Desk', title: 'Meteorologist' },
  wei: { name: '林薇', affiliation: '青山设计', title: '交互设计师' },
  omar: { name: 'Omar Farouk', affiliation: 'Desert Routes', title: 'Guide' },
} satisfies Record<string, Speaker>;

/**
 * Room and time are not kept here: they follow from the place of the session in its day, so moving
 * a line in a programme moves the session to another room or hour.
 */
export interface Session {
  title: string;
  /**
   * In the order in which the line names them. These are the objects of `speakers` themselves, not
   * copies: a change to one shows in each session of that person.
   */
  speakers: Speaker[];
  track: string;
  /**
   * Undefined where the line ends after its title, as most do.
   */
  description?: string;
}

/**
 * Reads one session from each line, as track, speaker keys, title and an optional description
 * between bars. "Paths | omar ines | Shade: the forgotten layer" becomes the track "Paths", the
 * speakers Omar Farouk and Inês Duarte in that order, that title and no description.
 */
function programme(text: string): Session[] {
  // The trim takes away the line breaks next to the backticks. Without it the first and the last
  // line would be empty, and an empty line raises, because its missing names are looked up as the
  // key "". An empty line between two sessions raises for the same reason.
  return text
    .trim()
    .split('\n')
    .map((line) => {
      // A bar cannot be part of a title or description: it would begin the next part, and whatever
      // follows a fourth bar is dropped. The defaults let a line that is too short reach the check
      // of its speakers, which then reports it.
      const [track = '', names = '', title = '', description] = line.split('|').map((part) => part.trim());
      return {
        track,
        title,
        description,
        speakers: names.split(' ').map((name) => {
          // The cast only quiets the compiler, since the names come from plain text; the check on
          // the next line is what finds a wrong one. Two spaces between names give an empty name
          // in the middle, which fails too.
          const speaker = speakers[name as keyof typeof speakers];
          // `days` and `smallConferences` are built while the module loads, so one misspelt key
          // stops the import of the whole module, not just one conference.
          if (!speaker) throw new Error(`The session "${title}" has no speaker "${name}"`);
          return speaker;
        }),
      };
    });
}

/**
 * A named zone and not a fixed offset, so the same local start time can stand for different
 * instants in summer and in winter.
 */
export const timeZone = 'Europe/Lisbon';
export const rooms = ['Harbour Hall', 'Lighthouse', 'Workshop Room'];
/** Local times; each session takes 45 minutes. */
export const startTimes = ['09:30', '10:30', '11:30', '14:00', '15:00'];
/**
 * The closest start times lie 60 minutes apart, so a session from 09:30 ends at 10:15, a quarter
 * of an hour before the next. Above 60, sessions in the same room would overlap.
 */
export const sessionMinutes = 45;

/** Of these there are recordings. */
export const recordedTitles = {
  keynote: 'The last kilometre: what lost people teach mapmakers',
  oldRoadsTalk: '古道上的数字路标',
  tidesLecture: '公开课：潮汐是怎么形成的',
};

/** A line for each session: the first three begin together, one in each room. */
export const days: Session[][] = [
  programme(`
    People | noor rui | ${recordedTitles.keynote} | Nine years of rescue reports, and what they say about maps, pride and dinner.
    Data | ada | Free elevation data for half a continent
    Workshops | priya | Draw a map that works in the rain
    Paths | chen rui | ${recordedTitles.oldRoadsTalk} | 把一条一千年的古道放进手机里：找路、录地名，还有不公开的理由。
    Data | luc | Night buses, day trips: timetables that tell the truth
    Workshops | kenji | Contour lines by hand
    Learning | zhou | ${recordedTitles.tidesLecture} | 一节真正的地理课，适合所有在海边走路的人。
    Data | su | Two hundred photos without a place
    Workshops | omar | Finding the way by sand and stars
    People | agnes | Five minutes before the bread burns: news from a mountain hut
    Data | tom | A whole country in three megabytes
    Workshops | wei | 大字、慢字、少字：给老人的地图
    Paths | ines | Why our town built a path instead of a road
    Data | greta | Fog forecasts and how wrong they are
    Workshops | samir | Make a map of your street
  `),
  programme(`
    People | maya | What people ask at the window sill
    Data | kenji | Drawing rock: forty shades of grey
    Workshops | elin | First aid for people who make apps
    Paths | omar ines | Shade: the forgotten layer
    Data | ada luc | One licence for all of us?
    Workshops | priya wei | Buttons for gloves
    Safety | elin greta | Ten minutes of fog
    Data | su | 护林员的旧手机：离线优先的数据采集
    Workshops | zhou | Tides for coastal walkers
    Safety | noor | Turning around is a plan
    Data | tom | Searching offline
    Workshops | kenji | Letters on maps: what to leave out
    Paths | rui | Four hundred white posts
    People | samir | Walking with children, maps with animals
    Workshops | agnes | Write three lines that everybody reads
  `),
  programme(`
    People | wei | 看不见的导航：声音和触觉
    Data | luc | What happens to a bus stop in winter
    Workshops | tom | Build a tiny offline map
    Paths | chen su | 四十二条古道，三条不公开
    Data | greta | Snow depth from the sofa
    Workshops | noor | Ask somebody how they got lost
    Safety | elin | False alarms and tired volunteers
    Data | ada | Errors that everybody copies
    Workshops | omar | Water: where to look, what to trust
    People | maya priya | The first page of an app is a question
    Data | kenji | Old maps, new coastlines
    Workshops | ines | How to talk to a mayor about a path
    Paths | agnes rui | Huts, guests and stars that nobody deserves
    Safety | greta noor | The hour before sunset
    Workshops | samir | A map in ten minutes, without a computer
  `),
  programme(`
    Paths | ines rui | Who pays for the next post?
    Data | su tom | Photos first, places later
    Workshops | greta | Read the sky, then the app
    People | noor | Questions that I still can’t answer
    Data | luc | Ferries, and the people who miss them
    Workshops | wei | 用一张纸做原型
    Safety | elin omar | Cold and heat: the same mistake
    Data | ada kenji | A standard for fences, finally
    Workshops | zhou | 带学生去海边：安全清单
    People | chen | 地名是谁的？
    Data | tom | Maps that repair themselves
    Workshops | priya | Colours for people who see them differently
    Paths | maya ines noor | What we want to have done in a year
    Learning | samir | The smallest map of the conference
    Workshops | agnes | Soup for sixty, and goodbye
  `),
];

/** Stands beside the programme and begins shortly before now. */
export const live: Session = {
  title: 'Live from the ridge: fog, right now',
  speakers: [speakers.elin, speakers.rui],
  track: 'Safety',
  description:
    'Elin Aasen stands in the fog above the Skar hut and shows what she does. The minutes grow while she speaks.',
};

/**
 * These go through the same parser, so their speakers must stand in `speakers` as well. They have
 * three, four and two sessions, so code that expects the fifteen of a full day, or a full row of
 * rooms, does not fit them.
 */
export const smallConferences = {
  past: programme(`
    People | samir | Why small maps are friendlier
    Paths | rui | From the harbour to the lighthouse
    Data | kenji | One pen, one afternoon
  `),
  future: programme(`
    Safety | elin | The first snow: what goes wrong every year
    Safety | greta | 冬天的天气预报怎么看
    People | agnes | A hut in winter
    Data | ada | Avalanche maps for everybody
  `),
  draft: programme(`
    People | noor | To be confirmed: opening talk
    Paths | chen | 待定：古道工作坊
  `),
};
