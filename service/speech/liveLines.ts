// Lines while people speak. The program tells nothing before a pause, and people in a lively talk make none for minutes. So it is
// asked every moment: a bit of silence makes it tell what it has understood, and then it hears the open line again from its beginning.
import { bytesPerSecond } from './pcm';
import { middleOf, pauseMs, utteranceOf, type Listener, type Recogniser, type Utterance } from './recogniser';

const bytesPerMs = bytesPerSecond / 1000;

/** With the time that the answer takes, a sentence can be read within two seconds. */
const askEveryMs = 1200;

/** Music takes the program long and brings few answers: it would fall behind if it were asked as often. */
const patienceMs = 5000;

/** Long enough that the program takes it for a pause. */
const silenceMs = 500;
const silence = new Uint8Array(silenceMs * bytesPerMs);

/** Heard alone, the end of a last word would be another word. */
const tailMs = 200;

/** What has brought no words for so long will not bring any. */
const longestOpenMs = 12_000;

/** What the program hears until it is asked. Its clock goes on while it hears silence, or some sound again. */
interface Pass {
  programMs: number;
  soundMs: number;
  askedAtSoundMs: number;
}

/** `heard` gets each line once, when it has ended; `hearing` gets the open one, which may still change. */
export function listenLive(
  recogniser: Recogniser,
  heard: (line: Utterance) => void,
  hearing: (openLine: Utterance) => void,
): Listener {
  const passes: Pass[] = [{ programMs: 0, soundMs: 0, askedAtSoundMs: Infinity }];
  /** The sound of the open line, up to now. */
  let open = Buffer.alloc(0);
  let openFromMs = 0;
  let heardUntilMs = 0;
  let nowMs = 0;
  let nextQuestionMs = askEveryMs;

  const listener = recogniser.listen('live', (_utterance, words) => {
    while (passes[1] && passes[1].programMs < words[0]!.endMs) passes.shift();
    const [{ programMs, soundMs, askedAtSoundMs }, nextPass] = passes as [Pass, Pass?];
    const lateMs = nextPass ? nowMs - askedAtSoundMs : 0;
    nextQuestionMs = nowMs + Math.max(askEveryMs - lateMs, lateMs);

    const inSound = (ms: number) => Math.min(ms - programMs + soundMs, askedAtSoundMs);
    const news = words
      .map((word) => ({ ...word, startMs: inSound(word.startMs), endMs: inSound(word.endMs) }))
      .filter((word) => middleOf(word) > heardUntilMs);
    const [first] = news;
    if (!first) return;
    openFromMs = Math.min(openFromMs, first.startMs);
    const { endMs } = news.at(-1)!;
    const mayGoOn = askedAtSoundMs - endMs < pauseMs;
    if (mayGoOn && nextPass && nextPass.soundMs < middleOf(first)) return hearing(utteranceOf(news));
    heardUntilMs = endMs;
    openFromMs = endMs + tailMs;
    heard(utteranceOf(news));
  });

  /** What the program is to hear once this piece of sound has come. */
  function* piecesFor(pcm: Uint8Array): Generator<Uint8Array> {
    yield pcm;
    open = Buffer.concat([open, pcm]);
    nowMs += pcm.length / bytesPerMs;
    const isWholeSample = (nowMs * bytesPerMs) % 2 === 0;
    if (nowMs < nextQuestionMs || !isWholeSample) return;
    nextQuestionMs = nowMs + askEveryMs;

    keepLast(Math.min(nowMs - openFromMs, longestOpenMs));
    if (!isSpoken(open)) return keepLast(pauseMs);
    const pass = passes.at(-1)!;
    pass.askedAtSoundMs = nowMs;
    nextQuestionMs = nowMs + patienceMs;
    passes.push({
      programMs: pass.programMs + (nowMs - pass.soundMs) + silenceMs,
      soundMs: nowMs - open.length / bytesPerMs,
      askedAtSoundMs: Infinity,
    });
    yield silence;
    yield open;
  }

  function keepLast(ms: number): void {
    open = open.subarray(Math.max(0, open.length - Math.ceil(ms) * bytesPerMs));
  }

  return {
    ...listener,
    async write(pcm) {
      await Promise.all([...piecesFor(pcm)].map((piece) => listener.write(piece)));
    },
  };
}

/** Speech is now loud, now quiet; a room or a fan isn't. */
function isSpoken(pcm: Buffer): boolean {
  const samples = new Int16Array(pcm.buffer, pcm.byteOffset, pcm.length / 2);
  const syllable = (50 * bytesPerMs) / 2;
  let quietest = Infinity;
  let loudest = 0;
  for (let at = 0; at + syllable <= samples.length; at += syllable) {
    const loudness = samples.subarray(at, at + syllable).reduce((sum, value) => sum + Math.abs(value), 0);
    quietest = Math.min(quietest, loudness);
    loudest = Math.max(loudest, loudness);
  }
  return loudest > 3 * quietest;
}
