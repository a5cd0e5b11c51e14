// What is being said, line by line.
import { memo, useMemo, type RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { toneClassForName } from '../../core/ui/tone';
import type { TranscriptLine } from '../../recording/live/lines';
import { SpeakerIdentity } from '../SpeakerIdentity';
import type { FollowScroll } from '../useFollowScroll';
import './live.css';

interface LiveTranscriptPaneProps {
  segments: readonly TranscriptLine[];
  partialSegment?: TranscriptLine | null;
  live: boolean;
  scrollRef: RefObject<HTMLDivElement | null>;
  follow: FollowScroll;
  /** Some audio was never sent, so its words are missing here. */
  audioDropped: boolean;
  /** Until there are words. */
  pendingLabel?: string;
}

/** A new line renders its own piece of the transcript; the hundred pieces of a long meeting stay as they are. */
const linesPerPiece = 40;

export const LiveTranscriptPane = memo(function LiveTranscriptPane({
  segments,
  partialSegment,
  live,
  scrollRef,
  follow,
  audioDropped,
  pendingLabel,
}: LiveTranscriptPaneProps) {
  const { t } = useTranslation();
  return (
    <section className="pv-card pv-live-pane">
      <header className="pv-live-pane__head">
        <i className={`pv-live-dot ${live ? 'is-pulsing is-danger' : ''}`} />
        <h2 className="pv-live-pane__title">{t('record.liveTranscript')}</h2>
        {segments.length > 0 && (
          <span className="pv-live-pane__note pv-clock">
            {t('record.transcriptLineCount', { n: segments.length, count: segments.length })}
          </span>
        )}
      </header>
      {audioDropped && <p className="pv-live-pane__status">{t('record.transcribeAudioDropped')}</p>}
      <div
        ref={scrollRef}
        className="pv-live-pane__scroller pv-live-transcript"
        role="region"
        aria-label={t('record.liveTranscript')}
        tabIndex={0}
        onScroll={follow.onScroll}
        onWheelCapture={follow.onWheelCapture}
      >
        <TranscriptLines segments={segments} />
        {partialSegment && <p className="pv-live-line pv-live-line--partial">{partialSegment.text}</p>}
        {segments.length === 0 && !partialSegment && (
          <p className="pv-live-pane__pending">{pendingLabel ?? t('record.waitingForSpeech')}</p>
        )}
      </div>
    </section>
  );
});

const TranscriptLines = memo(function TranscriptLines({ segments }: { segments: readonly TranscriptLine[] }) {
  const pieces = useMemo(() => cutIntoPieces(segments), [segments]);
  return pieces.map((lines, index) => (
    <TranscriptPiece key={index} lines={lines} isLast={index === pieces.length - 1} />
  ));
});

function cutIntoPieces(lines: readonly TranscriptLine[]): TranscriptLine[][] {
  const pieces: TranscriptLine[][] = [];
  for (let start = 0; start < lines.length; start += linesPerPiece)
    pieces.push(lines.slice(start, start + linesPerPiece));
  return pieces;
}

interface TranscriptPieceProps {
  lines: readonly TranscriptLine[];
  isLast: boolean;
}

const TranscriptPiece = memo(
  function TranscriptPiece({ lines, isLast }: TranscriptPieceProps) {
    return (
      <div className="pv-live-piece">
        {lines.map((line, index) => (
          <Line key={line.id} line={line} newest={isLast && index === lines.length - 1} />
        ))}
      </div>
    );
  },
  (before, after) =>
    before.isLast === after.isLast &&
    before.lines.length === after.lines.length &&
    before.lines.every((line, index) => line === after.lines[index]),
);

interface LineProps {
  line: TranscriptLine;
  /** A class, not `:last-child`: with that, every new line would make the browser style all lines again. */
  newest: boolean;
}

const Line = memo(function Line({ line, newest }: LineProps) {
  const { speaker, speaker_subject: subject = 'unspecified', segment_id: segmentId } = line;
  const hasSpeaker = Boolean(speaker) || subject !== 'unspecified';
  return (
    <div
      className={`pv-live-line ${hasSpeaker ? 'has-speaker' : ''} ${newest ? 'is-newest' : ''}`}
      data-segment-id={segmentId}
    >
      {hasSpeaker && (
        <div className={`pv-live-line__speaker ${toneClassForName(speaker ?? '')}`}>
          {speaker && (
            <span className="pv-truncate" title={speaker}>
              {speaker}
            </span>
          )}
          <SpeakerIdentity subject={subject} />
        </div>
      )}
      <p className="pv-live-line__text">{line.text}</p>
    </div>
  );
});
