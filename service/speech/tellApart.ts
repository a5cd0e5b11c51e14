// Tells the speakers of a recording apart by the sound of their voices. No voice is known beforehand and nothing is trained:
// each line is described by how its spectrum is distributed, and lines that are alike are taken for one speaker's.
import { setImmediate as letOthersWork } from 'node:timers/promises';
import { at, combine, sumOf, traitCount, type Voice } from './voiceTraits';

/** Less voice than this (counted in moments of 10 ms) says too little: about a part of a line, and about a speaker. */
const leastOfPart = 80;
const leastOfLine = 150;
const leastOfSpeaker = 1500;
/** Within two minutes, a second voice would have shown. */
const leastOfOnlySpeaker = 12_000;
/** Short lines in a row are taken together up to this. */
const mostOfStretch = 300;
const leastLinesOfSpeaker = 7;
/** Lines beyond the longest are compared with the speakers found, but not with each other: it would take minutes. */
const mostCompared = 300;
/** A line alone says little about how its traits spread: so many moments of the recording's usual spread are added. */
const usualMoments = 60;
/** The price of one voice more, as a share of what the Bayesian information criterion asks. */
const priceWithinLine = 0.7;
/** So many standard deviations lie between the lines of two speakers, and more if there are few lines. */
const leastGap = 5;
const gapOfFewLines = 30;
/** Of a very clear line, only so much counts: it would hide how the others lie. */
const clearestLead = 2;
/** The worst tenth of the lines is left aside: somebody laughs, or two speak at once. */
const leftAside = 0.1;
/** A voice farther from a speaker is somebody else's. */
const farthest = 3;
/** A speaker farther from a known voice is somebody else. Few strangers are nearer; one in fifteen speakers is missed. */
export const farthestKnown = 1.4;
/** By how much a line must fit its speaker better than the others. */
const leastLead = 0.4;

/** A normal distribution of traits. */
interface Model {
  means: Float64Array;
  inverse: Float64Array;
  logVolume: number;
}

interface Cluster {
  voice: Voice;
  lines: Voice[];
  logVolume: number;
}

export interface Speakers {
  /** The speaker of each line, counted from 0 in the order in which they first speak; undefined where it can't be told. */
  ofLines: (number | undefined)[];
  /** What each of them sounds like, and which of the known voices that is. */
  speakers: { voice: Voice; known?: { index: number; distance: number } }[];
}

/** Of each known voice there may be several samples, from different microphones. */
export async function tellApart(
  lines: readonly (readonly Voice[])[],
  known: readonly (readonly Voice[])[] = [],
): Promise<Speakers> {
  const whole = await oneByOne(lines, sumOf);
  const usual = usualSpread(whole.filter(({ moments }) => moments > 0));
  const parts = await oneByOne(lines, (seconds) => partsOf(seconds, usual));
  const stretches = await joinNeighbours(parts.flat(), usual);
  const compared = [...new Set(stretches.values())]
    .filter(({ moments }) => moments >= leastOfLine)
    .sort((one, other) => other.moments - one.moments)
    .slice(0, mostCompared);
  const speakers = await findSpeakers(compared, usual);
  const names = recognise(speakers, known, usual);
  // "Speaker 1" for the only voice tells nobody anything, and soon there may be others that can't be told apart yet.
  const isAlone = names.size > 0 && speakers[0]!.voice.moments >= leastOfOnlySpeaker;
  if (speakers.length < 2 && !isAlone) return { ofLines: lines.map(() => undefined), speakers: [] };
  const models = speakers.map(({ voice }) => modelOf(voice, usual));

  function speakerOf(part: Voice): number | undefined {
    if (part.moments < leastOfPart) return undefined;
    const [best, second] = speakers
      .map((speaker, index) => {
        // What helped to describe a speaker would always fit.
        const isOwn = speaker.lines.includes(part);
        const model = isOwn ? modelOf(combine(speaker.voice, part, -1), usual) : models[index]!;
        return { speaker, index, fit: fitOf(part, model) };
      })
      .sort((one, other) => other.fit - one.fit);
    if (!best || distanceOf(clusterOf([part], usual), best.speaker, usual) > farthest) return undefined;
    const certainty = Math.min(1, Math.sqrt(part.moments / 300));
    return second && (best.fit - second.fit) * certainty < leastLead ? undefined : best.index;
  }

  const found = await oneByOne(parts, (voices) => {
    // Too short to show whether it belongs to its neighbours.
    if (sumOf(voices).moments < leastOfPart) return undefined;
    const heard = new Set(voices.map((part) => speakerOf(stretches.get(part)!)));
    return heard.size === 1 ? [...heard][0] : undefined;
  });
  const order = [...new Set(found.filter((index) => index !== undefined))];
  return {
    ofLines: found.map((index) => (index === undefined ? undefined : order.indexOf(index))),
    speakers: order.map((index) => ({
      voice: speakers[index]!.voice,
      known: names.get(speakers[index]!),
    })),
  };
}

/** Hours of talk take seconds, in which live recordings and everybody's calls would stand still. */
async function oneByOne<Item, Result>(
  items: readonly Item[],
  work: (item: Item) => Result,
): Promise<Result[]> {
  const results: Result[] = [];
  for (const item of items) {
    results.push(work(item));
    await letOthersWork();
  }
  return results;
}

/** Each known voice belongs to one speaker at most: the one who is most like it. */
function recognise(speakers: readonly Cluster[], known: readonly (readonly Voice[])[], usual: Float64Array) {
  const pairs = speakers.flatMap((speaker) =>
    known.map((samples, index) => {
      const distances = samples.map((sample) => distanceOf(speaker, clusterOf([sample], usual), usual));
      return { speaker, index, distance: Math.min(...distances) };
    }),
  );
  const found = new Map<Cluster, { index: number; distance: number }>();
  const taken = new Set<number>();
  for (const { speaker, index, distance } of pairs.sort((one, other) => one.distance - other.distance)) {
    if (distance >= farthestKnown || found.has(speaker) || taken.has(index)) continue;
    found.set(speaker, { index, distance });
    taken.add(index);
  }
  return found;
}

/** Two people may speak in one line, when the second doesn't wait for a pause. */
function partsOf(seconds: readonly Voice[], usual: Float64Array): Voice[] {
  let best = { cut: 0, gain: 0 };
  for (let cut = 1; cut < seconds.length; cut++) {
    const [before, after] = [sumOf(seconds.slice(0, cut)), sumOf(seconds.slice(cut))];
    if (Math.min(before.moments, after.moments) < leastOfPart) continue;
    const gain = gainOf(clusterOf([before], usual), clusterOf([after], usual), usual, priceWithinLine);
    if (gain > best.gain) best = { cut, gain };
  }
  if (best.cut === 0) return seconds.length > 0 ? [sumOf(seconds)] : [];
  return [...partsOf(seconds.slice(0, best.cut), usual), ...partsOf(seconds.slice(best.cut), usual)];
}

/** Whoever pauses often says many short lines in a row; together they tell more. Answers the stretch of each part. */
async function joinNeighbours(parts: readonly Voice[], usual: Float64Array): Promise<Map<Voice, Voice>> {
  const stretches = new Map<Voice, Voice>();
  let members: Voice[] = [];
  await oneByOne(parts, (part) => {
    const before = sumOf(members);
    const goesOn =
      before.moments > 0 &&
      before.moments + part.moments < mostOfStretch &&
      gainOf(clusterOf([before], usual), clusterOf([part], usual), usual, priceWithinLine) < 0;
    members = goesOn ? [...members, part] : [part];
    const stretch = sumOf(members);
    for (const member of members) stretches.set(member, stretch);
  });
  return stretches;
}

/** Joins the two most similar groups of lines again and again, until the remaining ones are clearly different voices. */
async function findSpeakers(lines: readonly Voice[], usual: Float64Array): Promise<Cluster[]> {
  const gains = new Map<Cluster, Map<Cluster, number>>();
  const add = async (cluster: Cluster) => {
    const row = [...gains.keys()].map((other) => [other, gainOf(cluster, other, usual)] as const);
    gains.set(cluster, new Map(row));
    await letOthersWork();
  };
  for (const line of lines) await add(clusterOf([line], usual));
  for (;;) {
    let closest: { one: Cluster; other: Cluster; gain: number } | undefined;
    for (const [one, row] of gains)
      for (const [other, gain] of row) if (gain < (closest?.gain ?? Infinity)) closest = { one, other, gain };
    if (!closest) return [...gains.keys()].filter(isSpeaker);
    const { one, other } = closest;
    if (areApart(one, other, usual)) {
      gains.get(one)!.set(other, Infinity);
      await letOthersWork();
      continue;
    }
    for (const joined of [one, other]) {
      gains.delete(joined);
      for (const row of gains.values()) row.delete(joined);
    }
    await add(clusterOf([...one.lines, ...other.lines], usual, combine(one.voice, other.voice)));
  }
}

const isSpeaker = ({ voice, lines }: Cluster) =>
  voice.moments >= leastOfSpeaker && lines.length >= leastLinesOfSpeaker;

/** How much better two distributions explain the lines than one (as a logarithm), less the price of the second. */
function gainOf(one: Cluster, other: Cluster, usual: Float64Array, price = 1): number {
  const joined = combine(one.voice, other.voice);
  const weigh = (moments: number, logVolume: number) => ((moments + usualMoments) * logVolume) / 2;
  const gain =
    weigh(joined.moments, factorise(joined, usual).logVolume) -
    weigh(one.voice.moments, one.logVolume) -
    weigh(other.voice.moments, other.logVolume);
  const numbers = traitCount + (traitCount * (traitCount + 1)) / 2;
  return gain - (price * numbers * Math.log(joined.moments)) / 2;
}

function distanceOf(one: Cluster, other: Cluster, usual: Float64Array): number {
  return gainOf(one, other, usual, 0) * (1 / one.voice.moments + 1 / other.voice.moments);
}

/** Two speakers' lines lie in two heaps. One speaker's lines, however they are divided, lie in one. */
function areApart(one: Cluster, other: Cluster, usual: Float64Array): boolean {
  if (!isSpeaker(one) || !isSpeaker(other)) return distanceOf(one, other, usual) > farthest;
  const [first, second] = [leadsOf(one, other, usual), leadsOf(other, one, usual)];
  const [few, many] = [one.lines.length, other.lines.length].sort((a, b) => a - b) as [number, number];
  const variance = (first.variance * one.lines.length + second.variance * other.lines.length) / (few + many);
  return (first.mean + second.mean) / Math.sqrt(variance + 0.01) > leastGap + gapOfFewLines / few;
}

/** How much better the lines of a speaker fit the speaker's other lines than somebody else's. */
function leadsOf(own: Cluster, foreign: Cluster, usual: Float64Array): { mean: number; variance: number } {
  const foreignModel = modelOf(foreign.voice, usual);
  const leads = own.lines
    .map((line) => {
      const lead = fitOf(line, modelOf(combine(own.voice, line, -1), usual)) - fitOf(line, foreignModel);
      return { lead: Math.max(-clearestLead, Math.min(clearestLead, lead)), moments: line.moments };
    })
    .sort((one, other) => one.lead - other.lead);
  let passed = 0;
  const counted = leads.filter(({ moments }) => (passed += moments) > own.voice.moments * leftAside);
  const total = counted.reduce((sum, { moments }) => sum + moments, 0);
  const mean = counted.reduce((sum, { lead, moments }) => sum + lead * moments, 0) / total;
  const variance = counted.reduce((sum, { lead, moments }) => sum + (lead - mean) ** 2 * moments, 0) / total;
  return { mean, variance };
}

function clusterOf(lines: Voice[], usual: Float64Array, voice = lines[0]!): Cluster {
  return { voice, lines, logVolume: factorise(voice, usual).logVolume };
}

const spreadOf = ({ moments, sums, products }: Voice, row: number, column: number) =>
  products[at(row, column)]! - (sums[row]! * sums[column]!) / moments;

/** The covariance of traits within a line. */
function usualSpread(lines: readonly Voice[]): Float64Array {
  const usual = new Float64Array(traitCount ** 2);
  const moments = lines.reduce((sum, line) => sum + line.moments, 0);
  for (const line of lines)
    for (let row = 0; row < traitCount; row++)
      for (let column = 0; column <= row; column++)
        usual[at(row, column)]! += spreadOf(line, row, column) / moments;
  return usual;
}

/** The covariance of a voice as a triangular matrix times itself (Cholesky). */
function factorise(voice: Voice, usual: Float64Array): { factor: Float64Array; logVolume: number } {
  const factor = new Float64Array(traitCount ** 2);
  let logVolume = 0;
  for (let row = 0; row < traitCount; row++)
    for (let column = 0; column <= row; column++) {
      let value =
        (spreadOf(voice, row, column) + usualMoments * usual[at(row, column)]!) /
        (voice.moments + usualMoments);
      for (let before = 0; before < column; before++)
        value -= factor[at(row, before)]! * factor[at(column, before)]!;
      if (row !== column) factor[at(row, column)] = value / factor[at(column, column)]!;
      else {
        const variance = Math.max(value, 1e-6);
        factor[at(row, row)] = Math.sqrt(variance);
        logVolume += Math.log(variance);
      }
    }
  return { factor, logVolume };
}

function modelOf(voice: Voice, usual: Float64Array): Model {
  const { factor, logVolume } = factorise(voice, usual);
  const inverse = new Float64Array(traitCount ** 2);
  for (let row = 0; row < traitCount; row++)
    for (let column = 0; column <= row; column++) {
      let value = row === column ? 1 : 0;
      for (let before = column; before < row; before++)
        value -= factor[at(row, before)]! * inverse[at(before, column)]!;
      inverse[at(row, column)] = value / factor[at(row, row)]!;
    }
  return { means: voice.sums.map((sum) => sum / voice.moments), inverse, logVolume };
}

/** The mean logarithm of the likelihood of a line's moments. */
function fitOf({ moments, sums, products }: Voice, { means, inverse, logVolume }: Model): number {
  const spread = new Float64Array(traitCount ** 2);
  for (let row = 0; row < traitCount; row++)
    for (let column = 0; column <= row; column++)
      spread[at(row, column)] = spread[at(column, row)] =
        (products[at(row, column)]! - sums[row]! * means[column]! - means[row]! * sums[column]!) / moments +
        means[row]! * means[column]!;
  let distance = 0;
  for (let row = 0; row < traitCount; row++)
    for (let one = 0; one <= row; one++)
      for (let other = 0; other <= row; other++)
        distance += inverse[at(row, one)]! * inverse[at(row, other)]! * spread[at(one, other)]!;
  return -(logVolume + distance) / 2;
}
