// Recognises speech with the program pocketsphinx_continuous: sound goes in as it comes, lines come out with their times.
import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import os from 'node:os';
import { createInterface } from 'node:readline';
import { createTurns, type Turns } from '../core/turns';
import type { Service } from '../pieces';
import { isInstalled } from './programs';

const program = 'pocketsphinx_continuous';

/**
 * Its noise filter takes the voices away after a second of perfect silence, with which many recordings begin; without it, a
 * third fewer words are wrong in quiet recordings, and about as many in loud rooms.
 *
 * It looks every 128 ms whether a pause has come. A voice must last longer than that to end the pause: if the program misses one,
 * the times of all words before it are wrong by seconds.
 */
const options = '-remove_noise no -vad_threshold 1.5 -vad_startspeech 14 -time yes -logfn /dev/null';

/** It tells nothing before a pause of half a second; live, three tenths have to do. */
const pauseOption = { live: '-vad_postspeech 30', stored: '' };

/** Words between two pauses. */
export interface Utterance {
  text: string;
  /** From the first sample that was written. */
  startMs: number;
  durationMs: number;
  /** From 0 to 1. */
  confidence: number;
}

export interface Word {
  text: string;
  startMs: number;
  endMs: number;
  confidence: number;
}

type Heard = (utterance: Utterance, words: readonly Word[]) => void;

/** One stretch of sound that is being recognised. */
export interface Listener {
  /** Resolves when its turn has come; what is written before waits. */
  ready: Promise<void>;
  /** Takes the next piece, cut anywhere. Resolves when there is room for more. */
  write(pcm: Uint8Array): Promise<void>;
  /** After the last piece. Resolves when all utterances were handed over. */
  end(): Promise<void>;
  /** Ends it at once, whatever it still had to recognise. */
  stop(): void;
}

export interface Recogniser {
  /** Whether the program is on this machine; it may be installed while the service runs. */
  isAvailable(): boolean;
  /**
   * `heard` gets each utterance as soon as its pause has come. Whoever speaks right now goes first: stored recordings
   * wait while the machine has enough to do.
   */
  listen(source: 'live' | 'stored', heard: Heard): Listener;
}

/** It ends with the service. */
export function createRecogniser({ server }: Pick<Service, 'server'>): Recogniser {
  // One core stays free for everything else.
  const turns = createTurns(Math.max(1, os.availableParallelism() - 1));
  const listeners = new Set<Listener>();
  server.addHook('onClose', async () => listeners.forEach((listener) => listener.stop()));

  return {
    isAvailable: () => isInstalled(program),
    listen(source, heard) {
      const listener = startListening(turns, source, heard, () => listeners.delete(listener));
      listeners.add(listener);
      return listener;
    },
  };
}

function startListening(turns: Turns, source: 'live' | 'stored', heard: Heard, over: () => void): Listener {
  const stopping = new AbortController();
  const running = turns.take(source, stopping.signal).then((giveBack) => {
    const run = startProgram(source, heard, stopping.signal);
    const ended = run.ended.finally(() => {
      giveBack();
      over();
    });
    // Whoever writes or waits for the end hears of a failure there.
    ended.catch(() => {});
    return { stdin: run.stdin, ended };
  });
  running.catch(over);
  const ready = running.then(() => {});
  ready.catch(() => {});

  return {
    ready,
    async write(pcm) {
      const { stdin, ended } = await running;
      if (!stdin.write(pcm)) await Promise.race([once(stdin, 'drain'), ended]);
    },
    async end() {
      const { stdin, ended } = await running;
      stdin.end();
      await ended;
    },
    stop: () => stopping.abort(new Error('The recognition was stopped.')),
  };
}

function startProgram(source: 'live' | 'stored', heard: Heard, signal: AbortSignal) {
  // Node's pipes are sockets, which the program can't open by name; those of a shell are real ones.
  const politely = source === 'stored' ? 'nice -n 10' : '';
  const command = `cat | ${politely} ${program} -infile /dev/stdin ${options} ${pauseOption[source]}`;
  // A group of its own: the program ends with the shell.
  const shell = spawn('sh', ['-c', command], { stdio: ['pipe', 'pipe', 'ignore'], detached: true });
  const stop = () => endGroup(shell);
  signal.addEventListener('abort', stop);
  // What is written after its end is reported by `ended`.
  shell.stdin.on('error', () => {});

  const words = createWordReader((utterance, itsWords) => {
    if (!signal.aborted) heard(utterance, itsWords);
  });
  createInterface({ input: shell.stdout }).on('line', words.read);
  const ended = new Promise<void>((resolve, reject) => {
    shell.on('error', reject);
    shell.on('close', (code) => {
      signal.removeEventListener('abort', stop);
      words.finish();
      if (signal.aborted) reject(signal.reason as Error);
      else if (code === 0) resolve();
      else
        reject(new Error(`${program} failed (${code}). Is its model installed? Debian: pocketsphinx-en-us`));
    });
  });
  return { stdin: shell.stdin, ended };
}

function endGroup({ pid }: ChildProcess): void {
  try {
    if (pid) process.kill(-pid, 'SIGKILL');
  } catch {
    // It had just ended by itself.
  }
}

/** People pause that long between sentences, and less inside of them. */
export const pauseMs = 300;

/** Whoever speaks on without a pause gets a new line then. */
const longestLineMs = 8_000;
/** Neither part of a line that was too long is shorter. */
const shortestPartMs = 2_000;

/** What lasts longer is a hum that sounded like a word. */
const longestWordMs = 1300;

/** Reads the lines "word start end probability" that follow each recognised stretch; the stretch ends with "</s>". */
export function createWordReader(heard: Heard) {
  let words: Word[] = [];
  const finish = () => {
    while (words.length > 0) {
      const line = words.splice(0, lengthOfLine(words));
      heard(utteranceOf(line), line);
    }
  };
  return {
    read(line: string) {
      const [, token = '', start, end, probability] = /^(\S+) (\d+\.\d+) (\d+\.\d+) (\S+)$/.exec(line) ?? [];
      if (token === '</s>') finish();
      // Breath, noise and silence stand in brackets of some kind; "(2)" tells how a word was pronounced.
      if (!token || /^[<[+]/.test(token)) return;
      const startMs = Math.round(Number(start) * 1000);
      const endMs = Math.round(Number(end) * 1000);
      if (endMs - startMs > longestWordMs) return;
      const pausedSince = words.at(-1)?.endMs ?? startMs;
      if (startMs - pausedSince >= pauseMs) finish();
      words.push({
        text: token.replace(/\(\d+\)$/, ''),
        startMs,
        endMs,
        confidence: Number(probability),
      });
    },
    finish,
  };
}

/** How many of the words make a line: all, or those before the widest gap if that would be too long. */
function lengthOfLine(words: readonly Word[]): number {
  const startMs = words[0]!.startMs;
  const endMs = words.at(-1)!.endMs;
  if (endMs - startMs <= longestLineMs) return words.length;
  let widest = { gapMs: -1, length: words.length };
  for (let length = 1; length < words.length; length++) {
    const gapStartMs = words[length - 1]!.endMs;
    const gapEndMs = words[length]!.startMs;
    if (gapStartMs > startMs + longestLineMs || gapEndMs > endMs - shortestPartMs) break;
    const gapMs = gapEndMs - gapStartMs;
    if (gapStartMs >= startMs + shortestPartMs && gapMs >= widest.gapMs) widest = { gapMs, length };
  }
  return widest.length;
}

export const middleOf = ({ startMs, endMs }: Word) => (startMs + endMs) / 2;

export function utteranceOf(words: readonly Word[]): Utterance {
  const startMs = words[0]!.startMs;
  return {
    text: written(words.map(({ text }) => text)),
    startMs,
    durationMs: words.at(-1)!.endMs - startMs,
    confidence: words.reduce((sum, { confidence }) => sum + confidence, 0) / words.length,
  };
}

/** The program knows small letters only. */
function written(words: readonly string[]): string {
  const text = words.map((word) => word.replace(/^i(?=$|')/, 'I')).join(' ');
  return text.charAt(0).toUpperCase() + text.slice(1);
}
