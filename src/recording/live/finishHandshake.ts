// After the stop the service still has something to say: the last lines, the moment that it made, how the minutes stand.
import { hearSpeech, isNotResumable, type Heard } from './events';
import { stopRequest } from './requests';
import type { Session } from './session';

const longestMs = 15_000;
/** Once nothing more is heard, only the run is still missing. */
const runLimitMs = 6000;

export interface FinishHandshake {
  /** Resolves when everything was said, or when the service takes too long; never fails. */
  wait(): Promise<void>;
  /** Ends it now. */
  destroy(): void;
  /** The moment that the service made for the recording, as far as it has told. */
  readonly momentId: number | undefined;
  /** Everything that was said, as one text. */
  readonly transcriptPreview: string;
}

interface StoppedChannel {
  /** Open, or none. */
  socket: WebSocket | undefined;
  session: Session;
  /** Of the last frame. */
  lastSequence: number;
  /** The transcription has already ended. */
  isOver: boolean;
  heard: Heard;
  momentId: number | undefined;
  onMoment(momentId: number): void;
  onRunFailed(text: string): void;
}

export function startFinishHandshake(channel: StoppedChannel): FinishHandshake {
  const { socket, session, onMoment, onRunFailed } = channel;
  let { heard, momentId } = channel;
  const done = new AbortController();
  const { signal } = done;
  const end = () => done.abort();

  function endWithin(limitMs: number): void {
    const timer = setTimeout(end, limitMs);
    signal.addEventListener('abort', () => clearTimeout(timer));
  }

  function allHeard(): void {
    if (session.isRunAccepted) end();
    else endWithin(runLimitMs);
  }

  function receive(message: Uint8Array): void {
    const event = session.read(message)?.event;
    switch (event?.case) {
      case 'transcribe':
        heard = hearSpeech(heard, event.value, session.id);
        if (event.value.payload.case === 'completed' || event.value.payload.case === 'error') allHeard();
        break;
      case 'momentCreated': {
        momentId = session.hearOfMoment(event.value);
        if (momentId !== undefined) onMoment(momentId);
        break;
      }
      case 'summaryRun': {
        const run = session.hearOfRun(event.value);
        if (!run) break;
        if (run.failure !== null) onRunFailed(run.failure);
        end();
        break;
      }
      case 'error':
        if (isNotResumable(event.value)) {
          // A moment that belongs to a lost session won't get this recording's words.
          momentId = undefined;
          end();
        } else allHeard();
        break;
      default:
    }
  }

  if (socket) {
    signal.addEventListener('abort', () => socket.close());
    socket.addEventListener('close', end, { signal });
    socket.addEventListener(
      'message',
      ({ data }) => {
        if (data instanceof ArrayBuffer) receive(new Uint8Array(data));
      },
      { signal },
    );
    endWithin(longestMs);
    if (channel.isOver) allHeard();
    else socket.send(stopRequest(session, channel.lastSequence + 1));
  } else end();

  return {
    wait: () =>
      new Promise((resolve) => {
        if (signal.aborted) resolve();
        else signal.addEventListener('abort', () => resolve(), { once: true });
      }),
    destroy: end,
    get momentId() {
      return momentId;
    },
    get transcriptPreview() {
      return heard.segments.map(({ text }) => text).join(' ');
    },
  };
}
