// Which turns of a discussion settle something, and which hand out an errand. The weights of their signs were learnt from meetings
// whose outcome is known: npm run learn:minutes
import fs from 'node:fs';
import { isDiscussion } from '../exchange';
import type { Material, Sentence } from '../material';
import { namesIn, runsOf, signsOf, turnsOf, wordsOf, type Turn } from './signs';

export const kinds = ['decisions', 'errands'] as const;
export type Kind = (typeof kinds)[number];

export interface Judgement {
  /** In each turn that comes to something, the sentence that says most of it. */
  telling: ReadonlySet<Sentence>;
  /** All sentences of such turns. */
  around: ReadonlySet<Sentence>;
}

/** Of the meetings that were learnt from, none is as short by far. */
const fewestTurns = 8;

/** By sign; the empty one is there always. */
export type Weights = ReadonlyMap<string, number>;

export interface Lesson {
  /** A turn with less of a chance is left out: more would be found, and more of it wrong. */
  leastChance: number;
  weights: Weights;
}

const learnt = new Map<string, Lesson | undefined>();

function lessonFor(language: string, kind: Kind): Lesson | undefined {
  const file = lessonFile(language, kind);
  if (!learnt.has(file.href))
    learnt.set(file.href, fs.existsSync(file) ? readLesson(fs.readFileSync(file, 'utf8')) : undefined);
  return learnt.get(file.href);
}

export const lessonFile = (language: string, kind: Kind) =>
  new URL(`weights/${language}.${kind}.tsv`, import.meta.url);

/** A number and a sign in each line, after the least chance. */
export function writeLesson({ leastChance, weights }: Lesson): string {
  return [leastChance, ...[...weights].map(([sign, weight]) => `${weight.toFixed(2)}\t${sign}`), ''].join(
    '\n',
  );
}

function readLesson(text: string): Lesson {
  const [leastChance, ...rows] = text.trimEnd().split('\n');
  const weights = rows.map((row): [string, number] => {
    const [weight, sign = ''] = row.split('\t');
    return [sign, Number(weight)];
  });
  return { leastChance: Number(leastChance), weights: new Map(weights) };
}

/** Undefined in short talks, where nobody discusses, and for languages in which nothing was learnt. */
export function judge(material: Material): Record<Kind, Judgement> | undefined {
  const [decisions, errands] = kinds.map((kind) => lessonFor(material.language.tag, kind));
  if (!decisions || !errands || !isDiscussion(material)) return undefined;
  const turns = turnsOf(material);
  if (turns.length < fewestTurns) return undefined;
  const signs = signsOf(material, turns);
  return {
    decisions: judgementOf(material, turns, signs, decisions),
    errands: judgementOf(material, turns, signs, errands),
  };
}

export function chancesOf(signs: readonly string[][], weights: Weights): number[] {
  return signs.map((all) => 1 / (1 + Math.exp(-sumOf(['', ...all], weights))));
}

function sumOf(signs: readonly string[], weights: Weights): number {
  return signs.reduce((sum, sign) => sum + (weights.get(sign) ?? 0), 0);
}

function judgementOf(
  material: Material,
  turns: readonly Turn[],
  signs: readonly string[][],
  { leastChance, weights }: Lesson,
): Judgement {
  const names = namesIn(material);
  const chances = chancesOf(signs, weights);
  const found = turns.filter((_turn, at) => chances[at]! >= leastChance);
  const weightOf = ({ text }: Sentence) => sumOf(runsOf(wordsOf(material, text, names), 3), weights);
  return {
    telling: new Set(
      found.map(({ sentences }) => sentences.toSorted((one, other) => weightOf(other) - weightOf(one))[0]!),
    ),
    around: new Set(found.flatMap(({ sentences }) => sentences)),
  };
}
