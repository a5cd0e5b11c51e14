// The live channel of a recorder: sound comes in, words and notes go back. Whatever is sent has a number and survives a restart, so
// that a recorder that comes back goes on where it was.
import { MomentType } from '../../src/schema/gen/parlevo/v1/moment_pb';
import {
  RealtimeTranscribeRequestType as FrameType,
  StreamRealtimeTranscribeRequestSchema,
  StreamRealtimeTranscribeResponseSchema,
  type StreamRealtimeTranscribeRequest,
} from '../../src/schema/gen/parlevo/v1/realtime_transcribe_pb';
import type { Conferences } from '../conferences/conferences';
import { Failure } from '../core/errors';
import type { Connection } from '../core/sockets';
import { languageNames } from '../core/translations';
import type { Moments } from '../moments/moment';
import type { Service } from '../pieces';
import { notInstalled } from '../runs/hearing';
import type { RunStore } from '../runs/runs';
import type { Recogniser } from '../speech/recogniser';
import { pcmReader } from '../speech/pcm';
import type { HeardLiveStore, LiveRecording, LiveSession } from './heardLive';
import { createNotes } from './notes';
import { createResponses } from './responses';
import { createSession, type SoundSession } from './session';

export interface ChannelTools {
  moments: Moments;
  runs: RunStore;
  recogniser: Recogniser;
  conferences: Conferences;
  heardLive: HeardLiveStore;
}

export interface Channel {
  /** Whether a recorder is there, or its last words are still to be told. */
  isRecording(momentId: number): boolean;
  /** Forgets what was sent, while the recording is still stored. A recorder that goes on learns why nothing more comes. */
  end(momentId: number, reason?: Failure): void;
}

interface OpenSession {
  recording: LiveRecording;
  /** Where its responses are numbered. */
  topic: string;
  sound: SoundSession;
  /** Brings its sound. A newer one takes over. */
  connection?: Pick<Connection<typeof StreamRealtimeTranscribeResponseSchema>, 'send'>;
  resting?: NodeJS.Timeout;
  isStopping?: boolean;
}

/** A recorder that lost its connection is back at once, or it takes longer. */
const restAfterMs = 5000;
const longestName = 200;

/** `left` is told that a recorder has stopped, or lost its connection. */
export function addChannel(
  service: Service,
  { moments, runs, recogniser, conferences, heardLive }: ChannelTools,
  left: (momentId: number) => void,
): Channel {
  const { database, events, faults, server, sockets } = service;
  const tell = createResponses(service, { moments, runs, conferences });
  const open = new Map<string, OpenSession>();
  const notes = createNotes(service, { moments, heardLive }, (momentId, update) => {
    const session = [...open.values()].findLast(({ recording }) => recording.momentId === momentId);
    if (session) tell.notes(session, update);
  });
  const topicOf = (userId: number, name: string) => `live/${userId}/${name}`;

  function openSession(recording: LiveRecording, from: LiveSession, topic: string): OpenSession {
    const { momentId } = recording;
    const sound = createSession(recogniser, from, {
      began: (at) => heardLive.setBeginning(from.id, at),
      reached: (stretch) => heardLive.keepStretch(from.id, stretch),
      stopped: (endMs) => heardLive.setEnd(from.id, endMs),
      heard: database.transaction((line, stretch) => {
        heardLive.addLine(from.id, line);
        heardLive.keepStretch(from.id, stretch);
        // What was shown of it while it was said goes away.
        if (!line.isUnderstood) return tell.openLine(session);
        tell.line(session, line);
        tell.notes(session, notes.add(recording, line));
      }),
      hearing: (line) => tell.openLine(session, line),
      understands(isUnderstood) {
        // A recorder that has stopped takes news of its run for the end.
        if (!session.isStopping)
          tell.run(session, isUnderstood ? undefined : notUnderstood(recogniser.languages()));
      },
      failed(error) {
        console.error(`The live transcription of moment ${momentId} failed:`, error);
        tell.failure(session, recognitionFailed());
      },
    });
    const session: OpenSession = { recording, topic, sound };
    open.set(topic, session);
    return session;
  }

  function begin(userId: number, traceId: string, frame: StreamRealtimeTranscribeRequest): OpenSession {
    const { sessionId, afterSequence, managedMoment, title } = frame;
    if (!sessionId || sessionId.length > longestName)
      throw new Failure('invalid', 'LIVE_SESSION_INVALID', 'A session needs a name.');
    const topic = topicOf(userId, sessionId);
    const known = heardLive.session(userId, sessionId);
    if (faults.take('live-not-resumable') || (!known && afterSequence > 0n)) {
      endSession(topic);
      throw notResumable(known);
    }
    if (known) {
      heardLive.setEnd(known.id);
      const wasGivenUp = goOn(known.momentId);
      const session = open.get(topic) ?? openSession(heardLive.recording(known.momentId)!, known, topic);
      // Visitors of a conference who come now have nothing yet that a change could build on.
      if (wasGivenUp) tell.notes(session, notes.whole(session.recording));
      return session;
    }
    const earlier = heardLive.recordingWith(userId, traceId);
    if (!earlier && !managedMoment) throw momentDeleted();
    const recording = earlier ?? startRecording({ userId, traceId, scope: sessionId }, title);
    goOn(recording.momentId);
    const session = openSession(
      recording,
      heardLive.addSession(userId, recording.momentId, sessionId),
      topic,
    );
    if (managedMoment && !faults.take('live-moment-unannounced')) tell.momentCreated(session);
    tell.run(session);
    if (earlier) tell.notes(session, notes.whole(recording));
    if (recogniser.languages().length === 0) tell.failure(session, notInstalled());
    return session;
  }

  function startRecording(
    given: Pick<LiveRecording, 'userId' | 'traceId' | 'scope'>,
    title: string,
  ): LiveRecording {
    const { userId, traceId: key } = given;
    const { id: momentId } = moments.create({ userId, title, type: MomentType.CONVERSATION, key });
    heardLive.addRecording({ ...given, momentId });
    return heardLive.recording(momentId)!;
  }

  /**
   * The run begins with the recording and waits for its end, so that everybody sees that the moment is being worked on. Answers
   * whether it had ended without its recorder, or wasn't there yet.
   */
  function goOn(momentId: number): boolean {
    conferences.relay(momentId, { case: 'sessionStarted', value: {} });
    if (runs.isGoing(momentId)) return false;
    moments.startRun(moments.find(momentId)!);
    return true;
  }

  function endSession(topic: string): void {
    open.get(topic)?.sound.end();
    open.delete(topic);
  }

  async function stop(session: OpenSession, sequence: number): Promise<void> {
    const { topic, recording, sound } = session;
    session.isStopping = true;
    noteAbsence(session);
    await sound.stop(sequence);
    // Meanwhile the moment was deleted, or the service has ended.
    if (open.get(topic) !== session) return;
    open.delete(topic);
    tell.completed(session);
    left(recording.momentId);
  }

  /** The recorder of a session is gone, unless it has come back already, over another connection. */
  function noteAbsence(session: OpenSession): void {
    const { momentId } = session.recording;
    if (open.get(session.topic) !== session) return;
    const isThere = [...open.values()].some(
      ({ recording, connection, isStopping }) =>
        recording.momentId === momentId && connection !== undefined && !isStopping,
    );
    if (!isThere) conferences.recorderLeft(momentId);
  }

  const beginInOneStep = database.transaction(begin);

  sockets.add(
    '/ws/realtime/transcribe',
    {
      subprotocol: 'parlevo.v1.realtime-transcribe',
      receives: StreamRealtimeTranscribeRequestSchema,
      sends: StreamRealtimeTranscribeResponseSchema,
    },
    ({ caller: { userId }, traceId, send }) => {
      const connection = { send };
      let session: OpenSession | undefined;
      let unfollow = () => {};

      function leave(): void {
        unfollow();
        if (session?.connection !== connection) return;
        const { sound, recording } = session;
        session.connection = undefined;
        session.resting = setTimeout(() => sound.rest(), restAfterMs).unref();
        noteAbsence(session);
        left(recording.momentId);
      }

      return {
        closed: leave,
        async received(frame) {
          if (frame.type === FrameType.START) {
            leave();
            try {
              const toPcm = pcmReader(frame.sampleRate);
              session = beginInOneStep(userId, traceId, frame);
              session.sound.readWith(toPcm);
            } catch (error) {
              if (!(error instanceof Failure)) throw error;
              return send({ event: { case: 'error', value: tell.errorFor({ userId, traceId }, error) } });
            }
            clearTimeout(session.resting);
            session.connection = connection;
            const { topic } = session;
            unfollow = events.follow(
              topic,
              StreamRealtimeTranscribeResponseSchema,
              frame.afterSequence,
              send,
            );
          }
          if (session?.connection !== connection) return;
          if (frame.type === FrameType.AUDIO) session.sound.hear(Number(frame.sequence), frame.audio);
          if (frame.type === FrameType.STOP) await stop(session, Number(frame.sequence));
        },
      };
    },
  );

  server.addHook('preClose', async () => {
    for (const { resting, sound } of open.values()) {
      clearTimeout(resting);
      // What it would still hear comes again after the restart, and there is no database for it by then.
      sound.end();
    }
    open.clear();
    notes.end();
  });

  return {
    isRecording: (momentId) =>
      [...open.values()].some(
        ({ recording, connection, isStopping }) =>
          recording.momentId === momentId && (connection !== undefined || isStopping),
      ),
    end(momentId, reason) {
      const recording = heardLive.recording(momentId);
      if (!recording) return;
      for (const name of heardLive.sessionNames(momentId)) {
        const topic = topicOf(recording.userId, name);
        if (reason)
          open
            .get(topic)
            ?.connection?.send({ event: { case: 'error', value: tell.errorFor(recording, reason) } });
        endSession(topic);
        events.forget(topic);
      }
      notes.forget(momentId);
    },
  };
}

/** The words of the session that are missing come again, from this frame on. */
function notResumable(session: LiveSession | undefined): Failure {
  return new Failure(
    'conflict',
    'MOMENT_REALTIME_SESSION_NOT_RESUMABLE',
    'This live session can’t be resumed. Start a new one.',
    session && { expected_sequence: String(session.lastSequence + 1) },
  );
}

/** @param languages the codes of those that are installed */
function notUnderstood(languages: readonly string[]): Failure {
  return new Failure(
    'invalid',
    'LIVE_NOT_UNDERSTOOD',
    `No words are understood. Parlevo understands ${languageNames(languages)}. The recording continues.`,
    { spoken_languages: languages.join() },
  );
}

/** Perhaps while its recorder was offline. */
export function momentDeleted(): Failure {
  return new Failure(
    'notFound',
    'LIVE_MOMENT_DELETED',
    'This moment was deleted, so live transcription has ended. The recording continues.',
  );
}

function recognitionFailed(): Failure {
  return new Failure(
    'unavailable',
    'LIVE_TRANSCRIPTION_FAILED',
    'Live transcription failed. The recording continues and will be transcribed afterwards.',
  );
}
