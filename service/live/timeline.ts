// Puts together what the sessions of one recording heard, and finds what none of them did.
import type { HeardLine, Stretch } from '../speech/transcribe';

export interface LiveLine extends HeardLine {
  segmentId: string;
  /** Whether it was shown while it was said. */
  isUnderstood: boolean;
}

/** With times of its own. */
export interface SessionHeard {
  /** Where it begins in the recording. */
  startMs: number;
  /** Unknown until the recorder stops. */
  endMs: number | null;
  stretches: readonly Stretch[];
  lines: readonly LiveLine[];
}

export interface HeardLive {
  /** In their order, at the times of the recording. */
  lines: LiveLine[];
  /** What nobody listened to. Without a known end, the last one has none either. */
  missing: Stretch[];
  durationMs: number;
}

/** Half a syllable is nothing that a second look would find. */
const leastMissingMs = 300;
/** A new session begins where the last one ended, as exactly as the clock tells. */
const toleranceMs = 300;

export function joinSessions(sessions: readonly SessionHeard[]): HeardLive {
  const lines: LiveLine[] = [];
  const missing: Stretch[] = [];
  let heardUntilMs = 0;
  for (const session of sessions) {
    const before = heardUntilMs;
    for (const { startMs, endMs } of session.stretches) {
      const inRecording = { startMs: session.startMs + startMs, endMs: session.startMs + endMs };
      if (inRecording.startMs - heardUntilMs >= leastMissingMs)
        missing.push({ startMs: heardUntilMs, endMs: inRecording.startMs });
      heardUntilMs = Math.max(heardUntilMs, inRecording.endMs);
    }
    for (const line of session.lines) {
      const startMs = session.startMs + line.startMs;
      // The recorder sends some sound again that the session before may have heard.
      if (startMs + line.durationMs / 2 >= before - toleranceMs) lines.push({ ...line, startMs });
    }
  }
  const last = sessions.at(-1);
  const endMs = last?.endMs == null ? Infinity : last.startMs + last.endMs;
  if (endMs - heardUntilMs >= leastMissingMs) missing.push({ startMs: heardUntilMs, endMs });
  lines.sort((one, other) => one.startMs - other.startMs);
  return { lines, missing, durationMs: heardUntilMs };
}

/** The clocks of the live channel and of the stored sound differ by less: cut in such a pause, no word is lost or comes twice. */
const safePauseMs = 600;
/** Whoever makes no pause for so long is cut between two lines. */
const farthestCutMs = 20_000;

/** What to hear again from the stored sound, and the lines that stay. A sentence that was cut is heard again whole. */
export function hearAgain({ lines, missing }: HeardLive): { lines: LiveLine[]; stretches: Stretch[] } {
  const stretches = missing.map(({ startMs, endMs }) => ({
    startMs: pauseFrom(startMs, lines, -1),
    endMs: pauseFrom(endMs, lines, 1),
  }));
  const isHeardAgain = ({ startMs, durationMs }: LiveLine) => {
    const middleMs = startMs + durationMs / 2;
    return stretches.some((stretch) => stretch.startMs <= middleMs && middleMs < stretch.endMs);
  };
  return { lines: lines.filter((line) => !isHeardAgain(line)), stretches };
}

/** The middle of the nearest pause, backwards or forwards. */
function pauseFrom(fromMs: number, lines: readonly LiveLine[], direction: -1 | 1): number {
  // Backwards is the same with all times negative.
  const spoken = lines
    .map(({ startMs, durationMs }) =>
      [startMs * direction, (startMs + durationMs) * direction].sort((a, b) => a - b),
    )
    .filter(([, farMs]) => farMs! > fromMs * direction)
    .sort(([one], [other]) => one! - other!);
  let reachedMs = fromMs * direction;
  for (const [nearMs, farMs] of spoken) {
    const pauseMs = nearMs! - reachedMs;
    if (pauseMs >= safePauseMs || reachedMs - fromMs * direction > farthestCutMs)
      return (reachedMs + Math.max(0, pauseMs) / 2) * direction;
    reachedMs = Math.max(reachedMs, farMs!);
  }
  return (reachedMs + safePauseMs / 2) * direction;
}
