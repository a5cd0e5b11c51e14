// Learns from meetings whose outcome is known which turns come to something: npm run learn:minutes
// Each meeting is first judged by what the others teach; that is how well the service does with meetings that it doesn't know.
import fs from 'node:fs';
import { readMaterial } from '../material';
import { chancesOf, kinds, lessonFile, writeLesson, type Kind, type Weights } from './judge';
import { readMeeting } from './knownMeeting';
import { signsOf, turnsOf } from './signs';

interface Example {
  /** Meetings by one author are alike: they are kept apart from others together. */
  author: string;
  signs: string[];
  /** The outcomes that come about in this turn, with their meeting. */
  outcomes: string[];
}

const folder = new URL('meetings/', import.meta.url);
/** So many of the turns that are listed have to be right. What is made of them is right more often: some say the same. */
const leastRight: Record<Kind, number> = { decisions: 0.65, errands: 0.78 };
const letters: Record<Kind, string> = { decisions: 'D', errands: 'T' };
/** A sign that only one or two turns have says nothing about others. */
const leastTurns = 3;
const rounds = 8;
/** Into which the authors are divided. */
const groups = 7;

/** Follow-the-regularized-leader: signs that tell little get no weight at all, so that the file stays small. */
const [step, caution, thrift] = [0.05, 1, 8];

function learn(examples: readonly Example[]): Weights {
  const counts = new Map<string, number>();
  for (const { signs } of examples) for (const sign of signs) counts.set(sign, (counts.get(sign) ?? 0) + 1);
  const known = new Map(
    [...counts].filter(([, count]) => count >= leastTurns).map(([sign], at) => [sign, at + 1]),
  );
  const rows = examples.map(({ signs, outcomes }) => ({
    signs: [0, ...signs.flatMap((sign) => known.get(sign) ?? [])],
    truth: outcomes.length > 0 ? 1 : 0,
  }));
  const sums = new Float64Array(known.size + 1);
  const squares = new Float64Array(known.size + 1);
  const weightOf = (sign: number) => {
    const sum = sums[sign]!;
    const excess = Math.abs(sum) - (sign === 0 ? 0 : thrift);
    return excess <= 0 ? 0 : (-Math.sign(sum) * excess) / ((1 + Math.sqrt(squares[sign]!)) / step + caution);
  };
  for (let round = 0; round < rounds; round += 1)
    for (const { signs, truth } of shuffled(rows, round)) {
      const weights = signs.map(weightOf);
      const error = 1 / (1 + Math.exp(-weights.reduce((sum, weight) => sum + weight, 0))) - truth;
      for (const [at, sign] of signs.entries()) {
        const before = Math.sqrt(squares[sign]!);
        squares[sign]! += error ** 2;
        sums[sign]! += error - ((Math.sqrt(squares[sign]!) - before) / step) * weights[at]!;
      }
    }
  const weights = [
    ['', weightOf(0)] as const,
    ...[...known].map(([sign, at]) => [sign, weightOf(at)] as const),
  ];
  return new Map(weights.filter(([, weight]) => Math.abs(weight) >= 0.005));
}

/** The same order each time, so that the same meetings teach the same. */
function shuffled<Item>(items: readonly Item[], round: number): Item[] {
  let seed = round + 7;
  const order = items.map((item) => {
    seed = (seed * 1_103_515_245 + 12_345) % 2 ** 31;
    return [seed, item] as const;
  });
  return order.sort(([one], [other]) => one - other).map(([, item]) => item);
}

interface Judged {
  outcomes: string[];
  chance: number;
}

/** Each by what the meetings of other authors teach. */
function judgedByOthers(examples: readonly Example[]): Judged[] {
  const authors = [...new Set(examples.map(({ author }) => author))];
  return Array.from({ length: Math.min(groups, authors.length) }, (_, group) => {
    const isApart = ({ author }: Example) => authors.indexOf(author) % groups === group;
    const unknown = examples.filter(isApart);
    const weights = learn(examples.filter((one) => !isApart(one)));
    const chances = chancesOf(
      unknown.map(({ signs }) => signs),
      weights,
    );
    return unknown.map(({ outcomes }, at) => ({ outcomes, chance: chances[at]! }));
  }).flat();
}

/** As many as can be listed before too many of them are wrong. */
function surestOf(judged: readonly Judged[], share: number): Judged[] {
  const surest = judged.toSorted((one, other) => other.chance - one.chance);
  let right = 0;
  const rightUpTo = surest.map(({ outcomes }) => (right += outcomes.length > 0 ? 1 : 0));
  return surest.slice(0, 1 + rightUpTo.findLastIndex((count, at) => count >= (at + 1) * share));
}

const countOutcomes = (turns: readonly Judged[]) => new Set(turns.flatMap(({ outcomes }) => outcomes)).size;

const files = fs.readdirSync(folder);
for (const language of ['en', 'zh', 'es'])
  for (const kind of kinds) {
    const examples = files
      .filter((name) => name.startsWith(language))
      .flatMap((name) => examplesIn(name, kind));
    const judged = judgedByOthers(examples);
    const listed = surestOf(judged, leastRight[kind]);
    const [found, all] = [countOutcomes(listed), countOutcomes(judged)];
    const share = Math.round((100 * found) / all);
    console.log(
      `${language} ${kind}: ${share} % of ${all} found where ${100 * leastRight[kind]} % are right`,
    );
    const leastChance = Number(listed.at(-1)!.chance.toFixed(3));
    fs.writeFileSync(lessonFile(language, kind), writeLesson({ leastChance, weights: learn(examples) }));
  }

/** @param author the file with all of his meetings */
function examplesIn(author: string, kind: Kind): Example[] {
  const meetings = fs.readFileSync(new URL(author, folder), 'utf8').split(/^(?=language: )/m);
  return meetings.flatMap((text, meeting) => {
    const { segments, startedAt, marks } = readMeeting(text);
    const material = readMaterial({ in: 'transcript', segments }, { startedAt, timeZone: 'UTC' });
    const turns = turnsOf(material);
    const signs = signsOf(material, turns);
    return turns.map(({ sentences }, at) => {
      const { line, turn } = sentences[0]!;
      // The mark stands at the end of what somebody says.
      const isEnd = turns[at + 1]?.sentences[0]?.turn !== turn;
      const found = isEnd && line.place.in === 'transcript' ? marks[Number(line.place.segmentId)]! : [];
      const outcomes = found
        .filter((id) => id.startsWith(letters[kind]))
        .map((id) => `${author} ${meeting} ${id}`);
      return { author, signs: signs[at]!, outcomes };
    });
  });
}
