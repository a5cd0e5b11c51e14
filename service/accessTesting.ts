// For the test of who may call what: one of everything that a user can own, made by the calls themselves.
import fs from 'node:fs';
import path from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Operation } from './core/routes';
import { productMeeting } from './minutes/fixtures/productMeeting';
import type { SignedIn, TestService } from './testing';
import { digestOf, postForm, uploadFile } from './uploads/testing';

/** Stands in everything that the owner stores and shares with nobody. */
export const secret = 'Zanzibar';
/**
 * Shared by the planning moment, as its occurred_at, and by both sessions that makeOneOfEach adds
 * to the open day.
 */
export const startsAt = '2026-03-02T09:00:00Z';

const said = `We should talk about the trip to ${secret}. I will send the tickets to Tom. I will book the ferry to
  ${secret}. We decided to leave on Monday.`;

/**
 * Five seconds at 16,000 samples a second, 80,000 samples in all. One wave takes 2π × 5, about
 * 31.4 samples, so the tone lies near 509 Hz. The peak of 16,000 stays below the 32,767 that an
 * Int16 holds, so no sample wraps around.
 */
const tone = new Int16Array(5 * 16_000).map((_, index) => Math.sin(index / 5) * 16_000);
export const voice = {
  display_name: secret,
  audio_sample: {
    audio: Buffer.from(tone.buffer).toString('base64'),
    encoding: 'pcm_s16le',
    sample_rate: 16_000,
  },
};

/** No sound at all: the service then takes the words that the client heard. */
const content = Uint8Array.of(1, 2, 3);
/**
 * Size and digest are computed from the same three bytes that are posted later, so announcement
 * and content agree. makeOneOfEach announces it twice and posts the bytes for one of the two.
 */
export const announcedFile = {
  filename: `${secret}.webm`,
  mime_type: 'audio/webm',
  source_type: 'audio',
  size_bytes: content.length,
  sha256: digestOf(content),
};

/** Two seconds, as a browser records them. */
const segmentContent = Uint8Array.from(
  fs.readFileSync(path.join(import.meta.dirname, 'uploads/fixtures/segment-1.webm')),
);

/** For calls that have to work. */
export function askAs(service: TestService, caller: SignedIn) {
  // Throws on every status but 200, with the operation and the answer in the message. A failed
  // preparation thus shows at the call that failed and not later as an undefined field.
  return async (operation: Operation, body?: object) => {
    const answer = await service.call(operation, body, caller.accessToken);
    if (answer.status !== 200) throw new Error(`${operation}: ${JSON.stringify(answer.body)}`);
    return answer.body;
  };
}

/**
 * Asks again every 50 ms while the status contains QUEUED or RUNNING. Another status ends the
 * wait, whether the run succeeded or not, and the number of rounds has no limit here.
 */
async function untilRead(call: ReturnType<typeof askAs>, runId: string): Promise<void> {
  const { status } = await call(`GET /summary/runs/${runId}`);
  if (!/QUEUED|RUNNING/.test(status)) return;
  await wait(50);
  await untilRead(call, runId);
}

/**
 * Everybody could follow it, and can read its minutes now. Its organiser calls the recording by another name, and has deleted a
 * sentence from it since the minutes were written.
 */
export async function holdPublicTalk(
  service: TestService,
  organiser: SignedIn,
  { conference_id: conferenceId }: { conference_id: string },
) {
  const call = askAs(service, organiser);
  const { moment } = await call('POST /moments', {
    title: `${secret}, for the board only`,
    type: 'MOMENT_TYPE_CONVERSATION',
  });
  // The calls carry the id as text, while the service's own objects below are given a number.
  const momentId = Number(moment.id);
  const sessions = `/organizer/conferences/${conferenceId}/sessions` as const;
  const session = await call(`POST ${sessions}`, {
    session: { title: 'Maps without a network', starts_at: '2026-03-02T10:00:00Z' },
  });
  const own = `${sessions}/${session.sessionId}` as const;
  await call(`POST ${own}:publish`, { published: true, expected_etag: session.etag });

  // The recording is played by handing events straight to the running service's objects, so no
  // audio and no recogniser are needed.
  const { runs, conferences } = service.areas;
  // Without the first lines nobody says what the talk is about, and its minutes bear the name of the recording.
  const [first, ...others] = productMeeting.segments.slice(4);
  // The spread comes first, so the copy keeps the speaker of the first line but gets its own id
  // and text. That id lets the organiser delete exactly this sentence further down.
  const slip = { ...first!, segmentId: 'slip', text: `We decided to sell the office in ${secret}.` };
  const said = [slip, first!, ...others];
  // The events keep the order of a real recording: start, lines, end. The recording is attached to
  // its published session before the first line goes out.
  conferences.relay(momentId, { case: 'sessionStarted', value: {} });
  await call(`POST ${own}:attach-moment`, { moment_id: moment.id });
  for (const { segmentId, text, speaker } of said)
    conferences.relay(momentId, { case: 'asrFinal', value: { segmentId, text, speaker } });
  conferences.relay(momentId, { case: 'sessionCompleted', value: {} });
  // Has to come before the processing call: the minutes are to be written from a transcript that
  // still contains the slip.
  runs.transcripts.keep(momentId, said);

  const { runId } = await call(`POST /moments/${moment.id}:process`, {});
  await untilRead(call, runId);
  // Comes after untilRead, so the finished minutes are older than the deletion. No other edit
  // precedes this one, and it names revision 1 as the state that it starts from.
  await call(`PATCH /summary/runs/${runId}/transcript`, {
    edits: [{ delete_segment_id: slip.segmentId }],
    expected_transcript_revision: 1,
  });
  return { sessionId: session.sessionId as string, momentId: moment.id as string };
}

/**
 * Unwrapped twice: makeOneOfEach promises a function, and that function promises the data. The
 * type is inferred, so a field added to the result appears here by itself.
 */
export type OwnData = Awaited<ReturnType<Awaited<ReturnType<typeof makeOneOfEach>>>>;

/** Returns the function that tells what there is, with the etags as they are now. */
export async function makeOneOfEach(service: TestService, owner: SignedIn, administrator: SignedIn) {
  const call = askAs(service, owner);
  const callAsAdministrator = askAs(service, administrator);

  const asset = await uploadFile(service, owner.accessToken, {
    content,
    filename: announcedFile.filename,
    mimeType: announcedFile.mime_type,
    kind: 'audio',
  });
  const { moment } = await call('POST /moments', {
    title: `${secret} planning`,
    type: 'MOMENT_TYPE_CONVERSATION',
    occurred_at: startsAt,
    sources: [{ type: 'SOURCE_TYPE_AUDIO', asset_id: asset.id, text: said }],
  });
  // Two uploads from one announcement, to have both states: this one receives its bytes, the next
  // stays open.
  const stored = await call('POST /moment-assets/uploads:initiate', announcedFile);
  await postForm(stored, content);
  const open = await call('POST /moment-assets/uploads:initiate', announcedFile);

  const { recordingUpload } = await call('POST /recording-uploads', { segment_mime_type: 'audio/webm' });
  const recording: string = recordingUpload.recordingUploadId;
  const segment = {
    sequence: 1,
    candidate_duration_ms: 2000,
    size_bytes: segmentContent.length,
    sha256: digestOf(segmentContent),
  };
  const { ticket } = await call(`POST /recording-uploads/${recording}/segments:initiate`, segment);
  await postForm(ticket, segmentContent);

  // What is published here has harmless names, "Open day" and "Tides". The unpublished session and
  // the draft conference bear the secret, so its appearance elsewhere betrays a leak.
  const openDay = await addConference('open-day', 'Open day');
  const organised = `/organizer/conferences/${openDay.conferenceId}` as const;
  await call(`PUT ${organised}`, {
    name: openDay.name,
    status: 'CONFERENCE_STATUS_PUBLISHED',
    expected_etag: openDay.etag,
  });
  const planned = { title: 'Tides', starts_at: startsAt };
  const session = await call(`POST ${organised}/sessions`, { session: planned });
  await call(`POST ${organised}/sessions/${session.sessionId}:publish`, {
    published: true,
    expected_etag: session.etag,
  });
  const unpublished = await call(`POST ${organised}/sessions`, { session: { ...planned, title: secret } });
  const draft = await addConference('next-spring', secret);

  await call('POST /profile/goals', { content: { title: `See ${secret}` } });
  // Two relations, because the returned function also reads the one at index 1, as otherRelation.
  await call('POST /profile/relations', { person_name: `${secret} Joe` });
  await call('POST /profile/relations', { person_name: `${secret} Ann` });
  await call('POST /todos', { content: { title: `Pack for ${secret}` } });
  await call('POST /users/me/hotwords', { phrase: secret });
  const { voiceprint } = await call('POST /voiceprints', voice);
  const { feedback } = await call('POST /feedback', { content: `It broke in ${secret}` });
  const { codes } = await callAsAdministrator('POST /admin/invites:batchCreate', { count: 1 });
  const { token } = await call('POST /shares', { moment_id: moment.id });

  // The suggestions are read only once the run has ended. Without one in the list, building `made`
  // below would throw.
  await untilRead(call, moment.summaryRunId);
  const [suggestion] = (await call('GET /suggestions')).suggestions;
  const question = { message: `What did we say about ${secret}?` };
  // The answer is a stream. Reading its text to the end waits until the chat is over, before the
  // list of chat sessions is asked for.
  await fetch(`${service.origin}/api/v1/profile/chat:stream`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${owner.accessToken}` },
    body: JSON.stringify(question),
  }).then((answer) => answer.text());
  const [chat] = (await call('GET /profile/chat/sessions')).sessions;

  const made = {
    userId: owner.userId,
    moment: moment.id as string,
    asset: asset.id as string,
    run: moment.summaryRunId as string,
    share: token as string,
    storedUpload: stored.uploadId as string,
    openUpload: open.uploadId as string,
    recording,
    segment,
    draft: draft.slug as string,
    unpublished: unpublished.sessionId as string,
    voiceprint: voiceprint.featureId as string,
    feedback: feedback.id as string,
    inviteCode: codes[0].code as string,
    chat: chat.sessionId as string,
    suggestion: {
      suggestion_id: suggestion.suggestionId as string,
      expected_etag: suggestion.etag as string,
    },
  };

  // The administrator creates the conference, but names the owner as its organiser, so the owner's
  // own calls can publish it and add sessions.
  async function addConference(slug: string, name: string) {
    const conference = { slug, name, organizer_user_id: owner.userId };
    return (await callAsAdministrator('POST /admin/conferences', conference)).conference.conference;
  }

  /** The first of a list, by its id and its etag, as the calls that change it want them. */
  async function first(operation: Operation, list: string, idField: string, index = 0) {
    // Answers use camel case and requests snake case: for 'goal_id' it reads row.goalId and
    // returns it under goal_id, ready to be sent as a body. If the list has no such row, both
    // fields are undefined.
    const row = (await call(operation))[list]?.[index];
    return { [idField]: row?.[idField.replace('_id', 'Id')], expected_etag: row?.etag };
  }

  // Reads these things anew at each call, since a change gives them another etag and a test may
  // have made one in between. The ids in `made` are simply copied.
  return async () => {
    const { conference, sessions } = await call(`GET ${organised}`);
    return {
      ...made,
      conference: {
        conference_id: conference.conferenceId as string,
        status: conference.status as string,
        expected_etag: conference.etag as string,
      },
      session: {
        conference_id: conference.conferenceId as string,
        session_id: sessions.sessions[0].sessionId as string,
        expected_etag: sessions.sessions[0].etag as string,
      },
      goal: await first('GET /profile/goals', 'goals', 'goal_id'),
      relation: await first('GET /profile/relations', 'relations', 'relation_id'),
      otherRelation: await first('GET /profile/relations', 'relations', 'relation_id', 1),
      todo: await first('GET /todos', 'todos', 'todo_id'),
      hotword: await first('GET /users/me/hotwords', 'hotwords', 'hotword_id'),
    };
  };
}
