// What a language must offer so that minutes can be made of its sentences. A language without word lists offers what holds everywhere.
import type { Day, FoundDate } from '../dates';

export type Owner =
  | { who: 'speaker' }
  /** Whoever answers: "can you send it?" */
  | { who: 'listener' }
  | { who: 'person'; name: string }
  | { who: 'nobody' };

/** What a sentence does in the conversation. */
export type Reading =
  | { does: 'tell' }
  /** Greetings, thanks, "can you hear me?": never part of minutes. */
  | { does: 'chat' }
  /** `isChoice` where those who are there can settle it: "one euro or two?" */
  | { does: 'ask'; isChoice: boolean }
  /** `settled` is false where it counts only once somebody agrees or a date is named. */
  | { does: 'task'; owner: Owner; action: string; settled: boolean }
  | { does: 'decide'; decision: string; reason: string }
  /** Each is a decision as soon as somebody agrees. A conclusion ("then we take the blue one") may do without; what is only named ("okay, two euros") too, where a choice was open. */
  | { does: 'propose'; as: 'offer' | 'conclusion' | 'choice' }
  | { does: 'warn'; of: 'risk' | 'blocker' }
  | { does: 'define'; term: string; meaning: string }
  | { does: 'excuse'; name: string }
  | { does: 'state purpose'; purpose: string; subject: string }
  | { does: 'open subject'; subject: string };

/** Who consents wants a plan to hold ("deal", "fine by me"), who agrees likes what was said, who nods has listened ("yeah"). */
export type Reply = 'consents' | 'agrees' | 'nods' | 'refuses' | 'other';

export interface Word {
  /** The same for all forms that count as one word. */
  key: string;
  shown: string;
  /** Used as the name of a thing: "the move", not "to move". Languages that can't tell say yes. */
  isThing: boolean;
  /** Nothing stands between this word and the one before it in the list. */
  joined: boolean;
}

/** Only a value of the same sort can take the place of another. */
export type Sort = 'day' | 'time' | 'amount';

export interface Relation {
  name: string;
  /** As it was said: "manager". */
  role: string;
  is: 'colleague' | 'friend' | 'family' | 'mentor' | 'spouse' | 'other';
}

/** Finds the full name of a person whom the conversation knows, for a name as it was spoken. */
export type NameLookup = (spoken: string) => string | undefined;

export interface SpokenLanguage {
  /** Tag of the language; empty where it isn't known. */
  tag: string;
  /** Over the list of what is due when; empty where there is no such list. */
  deadlinesHeading: string;
  /** What stands between two words of a phrase. */
  wordSpace: string;
  /** The same words without "um" and stutters. */
  tidy(text: string): string;
  /** Without the "okay, so" that leads into a sentence. */
  withoutLeadIn(text: string): string;
  /** What was decided or what worries people, without "we've decided to" and "one risk is that": a heading says so already. */
  gist(text: string): string;
  contentWords(text: string): Word[];
  isQuestion(text: string): boolean;
  /** Ends with "to" or "the": the rest comes after a pause. */
  isUnfinished(text: string): boolean;
  /** Where one sentence may do two things: the comma in "I'll call him, please send me the address". */
  seam?: RegExp;
  read(text: string, nameOf: NameLookup): Reading;
  /** A subject that is only named: "Okay. The budget." */
  headingIn?(text: string): string;
  reply(text: string): Reply;
  /** What can be chosen among: numbers, days, and the words that tell what a sentence is about. */
  valuesIn(text: string): string[];
  /** The days, hours and amounts in a sentence: another one can take the place of each. */
  choicesIn?(text: string): ReadonlyMap<string, Sort>;
  /** Whose errand is off: the speaker's in "I can't do it after all", the listener's in "don't write to them, Tom". */
  callsOff?(text: string): 'speaker' | 'listener' | undefined;
  /** Names that people call each other by: "thanks, Tom". */
  namesIn(text: string): string[];
  findDates(text: string, spokenOn: Day): FoundDate[];
  /** "My manager Anna": who somebody is to the speaker. */
  relationIn(text: string): Relation | undefined;
  /** What the speaker wants to reach, beyond the next to-do. */
  goalIn(text: string): { goal: string; isHabit: boolean } | undefined;
  /** Begins with "it", "but", "you are": read alone, it says little. */
  leansOnOthers(text: string): boolean;
  /** Has an "it", "him" or "there" that was named in another sentence. */
  pointsBack(text: string): boolean;
  /** Says by itself what is to be done: where it doesn't, the speaker's own sentence stands in the minutes. Without it, everything does. */
  standsAlone?(action: string): boolean;
  /** A speaker's part in the conversation, in words. */
  describeShare(percent: number): string;
  list(items: readonly string[]): string;
}
