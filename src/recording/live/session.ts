// One continuous stretch of live transcription. It outlives lost connections; a recording takes another one when the
// service ends it or has lost it.
import { fromBinary } from '@bufbuild/protobuf';
import { rememberMomentRequestTrace } from '../../core/errors/momentTraces';
import { i18n } from '../../core/language/i18n';
import { randomId } from '../../core/util/random';
import {
  StreamRealtimeTranscribeResponseSchema,
  type RealtimeMomentCreated,
  type StreamRealtimeTranscribeResponse,
} from '../../schema/gen/parlevo/v1/realtime_transcribe_pb';
import { RunStatus, type Run } from '../../schema/gen/summary/v1/run_pb';

export class Session {
  readonly id = `parlevo-web-${randomId()}`;
  readonly traceId: string;
  /** Asks the service for a moment and live notes: until one session of the recording has got them. */
  readonly makesMoment: boolean;
  /** The highest number of the service's responses. */
  lastResponse = 0n;
  /** The minutes are being made, or done. */
  isRunAccepted = false;
  #runId = '';

  constructor(traceId: string, makesMoment: boolean) {
    this.traceId = traceId;
    this.makesMoment = makesMoment;
  }

  /** Nothing for a message that has come before, or that can't be read. */
  read(message: Uint8Array): StreamRealtimeTranscribeResponse | undefined {
    let response: StreamRealtimeTranscribeResponse;
    try {
      response = fromBinary(StreamRealtimeTranscribeResponseSchema, message);
    } catch {
      return undefined;
    }
    const { sequence } = response;
    if (sequence > 0n && sequence <= this.lastResponse) return undefined;
    if (sequence > 0n) this.lastResponse = sequence;
    return response;
  }

  /** The first news only names the run; each later one says how it stands. */
  hearOfRun({ runId, status, error }: Run): { failure: string | null } | undefined {
    if (!this.#runId) {
      this.#runId = runId;
      return undefined;
    }
    this.isRunAccepted = acceptedStatuses.includes(status);
    if (this.isRunAccepted) return { failure: null };
    const text = status === RunStatus.CANCELLED ? 'errors.summaryCancelled' : 'errors.summaryFailed';
    return { failure: error?.message || i18n.t(text) };
  }

  /** The moment's id. */
  hearOfMoment({ momentId }: RealtimeMomentCreated): number | undefined {
    const id = Number(momentId);
    if (!Number.isSafeInteger(id) || id <= 0) return undefined;
    rememberMomentRequestTrace(id, this.traceId);
    return id;
  }
}

const acceptedStatuses: RunStatus[] = [RunStatus.QUEUED, RunStatus.RUNNING, RunStatus.COMPLETED];
