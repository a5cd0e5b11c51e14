// A meeting that takes place without a microphone: what the recorder would hold at any second of it.
import {
  emptyLiveSummary,
  type LiveSummaryBlock,
  type LiveSummaryBlockType,
  type LiveSummaryState,
} from '../../../recording/live/liveSummary';
import type { TranscriptLine } from '../../../recording/live/lines';
import { meetingTextFor } from './meetingTexts';

interface SpokenLine {
  from: number;
  to: number;
  line: TranscriptLine;
}

interface SampleMeeting {
  spoken: SpokenLine[];
  /** Each with the number of lines after which it appears. */
  notes: { after: number; block: LiveSummaryBlock }[];
  seconds: number;
}

interface MeetingMoment {
  elapsed: number;
  segments: TranscriptLine[];
  partialSegment: TranscriptLine | null;
  liveSummary: LiveSummaryState;
}

/** `repeats` makes a long meeting of it; its lines then follow each other once a second. */
export function sampleMeeting(language: string, repeats = 1): SampleMeeting {
  const text = meetingTextFor(language);
  const lines = text.lines.trim().split('\n');
  const notes = text.notes.trim().split('\n');
  const meeting: SampleMeeting = { spoken: [], notes: [], seconds: 0 };
  let clock = 1;
  for (let round = 0; round < repeats; round++) {
    const scope = `${round}:`;
    const firstLine = round * lines.length;
    lines.forEach((entry, index) => {
      const [speaker = '', words = ''] = entry.split(/: (.*)/);
      const id = `${scope}${index + 1}`;
      const seconds = repeats > 1 ? 1 : 1 + words.length / (language.startsWith('zh') ? 7 : 22);
      meeting.spoken.push({
        from: clock,
        to: clock + seconds,
        line: {
          id,
          segment_id: id,
          speaker,
          speaker_subject: speaker === text.self ? 'self' : 'unspecified',
          text: words,
        },
      });
      clock += seconds + (repeats > 1 ? 0 : 0.4);
    });
    // A long meeting brings some three hundred notes.
    if (round % 7 !== 0) continue;
    for (const note of notes) {
      const [, after = '', type = '', content = ''] = /^(\d+) (\w+) \| (.*)$/.exec(note) ?? [];
      const block = noteBlock(`${scope}${after}`, type as LiveSummaryBlockType, content);
      meeting.notes.push({ after: firstLine + Number(after), block });
    }
  }
  meeting.seconds = clock;
  return meeting;
}

function noteBlock(id: string, type: LiveSummaryBlockType, content: string): LiveSummaryBlock {
  const isJson = content.startsWith('{');
  const markdown = isJson ? '' : content;
  const cites = type !== 'title' && type !== 'section_heading';
  return {
    block_id: `note-${id}`,
    block_type: type,
    markdown: markdown || '…',
    fallback_markdown: markdown || '…',
    content_format: isJson ? 'json' : 'unspecified',
    content: isJson ? content : '',
    fallback_content: isJson ? content : '',
    segment_ids: cites ? [id] : [],
  };
}

export function meetingAt(meeting: SampleMeeting, seconds: number): MeetingMoment {
  const finished = meeting.spoken.findIndex(({ to }) => to > seconds);
  const count = finished === -1 ? meeting.spoken.length : finished;
  const current = meeting.spoken[count];
  return {
    elapsed: Math.floor(seconds),
    segments: meeting.spoken.slice(0, count).map(({ line }) => line),
    partialSegment: current && current.from < seconds ? partialLine(current, seconds) : null,
    liveSummary: summaryOf(meeting, count),
  };
}

/** The words that have been heard by now. */
function partialLine({ line, from, to }: SpokenLine, seconds: number): TranscriptLine {
  const words = line.text.match(/[\u4e00-\u9fff]|\s*[^\s\u4e00-\u9fff]+/g) ?? [];
  const heard = Math.max(1, Math.ceil((words.length * (seconds - from)) / (to - from)));
  return { id: 'partial', partial: true, text: words.slice(0, heard).join('') };
}

let latest: { meeting: SampleMeeting; summary: LiveSummaryState } | undefined;

/** The same object until another note appears, as the recorder keeps it. */
function summaryOf(meeting: SampleMeeting, lineCount: number): LiveSummaryState {
  const notes = meeting.notes.filter(({ after }) => after <= lineCount);
  if (latest?.meeting === meeting && latest.summary.revision === notes.length) return latest.summary;
  const blocks = notes.map(({ block }) => block);
  const markdown = blocks.map((block) => block.markdown).join('\n\n');
  const summary = { ...emptyLiveSummary, revision: notes.length, blocks, markdown };
  latest = { meeting, summary };
  return summary;
}
