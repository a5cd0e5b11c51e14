// Sections about a conversation as a whole: who was there and what for, and who said how much.
import { timestampFromDate } from '@bufbuild/protobuf/wkt';
import { SummaryMode, type SummarizeTemplate } from '../../../src/schema/gen/summary/v1/document_pb';
import {
  MeetingAttendanceStatus,
  MeetingParticipantRole,
} from '../../../src/schema/gen/summary/v1/sections_more_pb';
import { nameOfSpeaker, referencesTo, type Material, type Sentence } from '../material';
import { isRealName } from '../people';
import { mostTelling } from '../vocabulary';
import { isClear, section, type Source } from './section';

/** How much of the talking each voice did: by the clock, or by the letters where there is none. */
export function sharesOfVoices({ lines }: Material): Map<string, number> {
  const timed = lines.every(({ durationMs }) => durationMs > 0);
  const amounts = new Map<string, number>();
  let total = 0;
  for (const { voice, durationMs, text } of lines) {
    const amount = timed ? durationMs : text.length;
    amounts.set(voice, (amounts.get(voice) ?? 0) + amount);
    total += amount;
  }
  return new Map([...amounts].map(([voice, amount]) => [voice, amount / total]));
}

const speakerPoints = 2;
/** Who said less, and nothing worth a note, has no view to tell. */
const leastShare = 0.1;

export function speakersSection(source: Source): SummarizeTemplate | undefined {
  const { material, vocabulary, isFreeTalk } = source;
  const shares = [...sharesOfVoices(material)].filter(([voice]) => voice);
  if (shares.length < 2) return undefined;
  const speakers = shares
    .sort(([, one], [, other]) => other - one)
    .flatMap(([voice, share]) => {
      const sentences = material.sentences.filter(({ line }) => line.voice === voice);
      const clear = isFreeTalk ? [] : sentences.filter((sentence) => isClear(source, sentence));
      const points = mostTelling(material, vocabulary, clear, speakerPoints);
      if (points.length === 0 && share < leastShare) return [];
      return {
        speaker: sentences[0]?.line.speaker,
        summary: material.language.describeShare(Math.round(share * 100)),
        keyPoints: points.map(({ text }) => material.language.withoutLeadIn(text)),
        sources: referencesTo(points.length > 0 ? points : sentences.slice(0, 1)),
      };
    });
  return speakers.length > 1
    ? section('speakers', { case: 'speakersTemplate', value: { speakers } })
    : undefined;
}

/** It is shown in minutes, and "0 min" tells nobody anything. */
const shortestMeetingMs = 30_000;

export function overviewSection(
  { material, mode }: Source,
  startedAt: Date,
  durationMs: number,
): SummarizeTemplate | undefined {
  const { lines, sentences, nameOf } = material;
  const purpose = sentences.find(({ reading }) => reading.does === 'state purpose');
  const present = new Map<string, Sentence>();
  for (const sentence of sentences) {
    const name = nameOfSpeaker(sentence.line);
    if (isRealName(name) && !present.has(name)) present.set(name, sentence);
  }
  const absent = new Map<string, Sentence>();
  for (const sentence of sentences) {
    const { reading } = sentence;
    if (reading.does !== 'excuse') continue;
    const name = nameOf(reading.name) ?? reading.name;
    if (!present.has(name) && !absent.has(name)) absent.set(name, sentence);
  }
  if (!purpose && present.size < 2) return undefined;
  const length = durationMs || lastMomentOf(lines);
  const attendance = (name: string, sentence: Sentence, attendanceStatus: MeetingAttendanceStatus) => ({
    displayName: name,
    role: MeetingParticipantRole.UNKNOWN,
    attendanceStatus,
    sources: referencesTo([sentence]),
  });
  const participants = [
    ...[...present].map(([name, sentence]) => attendance(name, sentence, MeetingAttendanceStatus.PRESENT)),
    ...[...absent].map(([name, sentence]) => attendance(name, sentence, MeetingAttendanceStatus.ABSENT)),
  ].map((participant, index) => ({ ...participant, participantId: `participant-${index + 1}` }));
  return section('overview', {
    case: 'meetingOverviewTemplate',
    value: {
      objective: purpose?.reading.does === 'state purpose' ? purpose.reading.purpose : '',
      startedAt: timestampFromDate(startedAt),
      durationMs: length < shortestMeetingMs ? 0n : BigInt(Math.round(length)),
      // In a lesson the few voices are those who spoke up, not those who were there.
      participants: mode === SummaryMode.CLASSROOM ? [] : participants,
      sources: referencesTo(purpose ? [purpose] : []),
    },
  });
}

function lastMomentOf(lines: Material['lines']): number {
  return lines.reduce((latest, { startMs, durationMs }) => Math.max(latest, startMs + durationMs), 0);
}
