// The transcript for reading. Hours of speech make thousands of lines: they stand on the page in groups, and the browser
// lays out only those near the window, while its own search and a jump still find every line.
import { memo, useMemo, type CSSProperties, type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { TranscriptRecord, TranscriptSegmentRecord } from '../../api/records/transcript';
import { formatClock } from '../../core/time/format';
import { toneClassForName } from '../../core/ui/tone';
import { SpeakerBadge } from '../SpeakerIdentity';
import { inGroups } from './lineGroups';
import './transcript.css';

interface SpeakerLabel {
  text: string;
  /** Only guessed; the hint says why. */
  tentative?: boolean;
  hint?: string;
}

export type SpeakerLabelOf = (segment: TranscriptSegmentRecord) => SpeakerLabel | null | undefined;

/** Of speakers, by the ids that their lines have. */
export interface SpeakerNaming {
  canName: (speakerId: string) => boolean;
  /** Asks for the name. */
  name: (speakerId: string) => void;
}

interface TranscriptCardProps {
  transcript?: string | null;
  editable?: TranscriptRecord | null;
  sources?: readonly { text?: string }[];
  edited?: boolean;
  action?: ReactNode;
  speakerLabel?: SpeakerLabelOf;
  naming?: SpeakerNaming;
  /** Plays the recording from a time on, which then stands beside each line. */
  onListen?: (milliseconds: number) => void;
}

const defaultSpeakerLabel: SpeakerLabelOf = ({ speaker_display_name }) =>
  speaker_display_name ? { text: speaker_display_name } : null;

const noSources: readonly { text?: string }[] = [];

export function TranscriptCard({
  transcript,
  editable,
  sources = noSources,
  edited = false,
  action,
  speakerLabel = defaultSpeakerLabel,
  naming,
  onListen,
}: TranscriptCardProps) {
  const { t } = useTranslation();
  const groups = useMemo(() => {
    const segments = editable?.segments.filter(({ text }) => text.trim()) ?? [];
    const hasTimes = segments.some(({ start_ms }) => start_ms > 0);
    const unknown = { text: t('common.speakerUnknown'), tentative: true };
    // Beside named voices, a line without a name would pass for the words of whoever spoke before.
    const labelOf: SpeakerLabelOf = segments.some(speakerLabel)
      ? (segment) => speakerLabel(segment) ?? unknown
      : speakerLabel;
    return segments.length > 0
      ? inGroups(segments).map((lines) => (
          <SegmentGroup
            key={lines[0]!.segment_id}
            segments={lines}
            speakerLabel={labelOf}
            naming={naming}
            onListen={hasTimes ? onListen : undefined}
            self={t('common.speakerSelf')}
            other={t('common.speakerOther')}
            nameHint={t('suggestions.voiceprint.sheetTitle')}
            listenHint={t('detail.playRecording')}
          />
        ))
      : inGroups(paragraphsOf(transcript, sources)).map((lines, index) => (
          <ParagraphGroup key={index} paragraphs={lines} />
        ));
  }, [editable, transcript, sources, speakerLabel, naming, onListen, t]);

  if (groups.length === 0) return null;
  return (
    <section className="pv-card pv-transcript">
      <header className="pv-transcript__header">
        <h3 className="pv-h3">{t('detail.transcriptText')}</h3>
        {edited && <span className="pv-transcript__edited">{t('detail.transcriptEdited')}</span>}
        {action && <div className="pv-transcript__action">{action}</div>}
      </header>
      {groups}
    </section>
  );
}

/** The transcript's own text, else what the sources say: one paragraph a line. */
function paragraphsOf(
  transcript: string | null | undefined,
  sources: readonly { text?: string }[],
): string[] {
  const text = transcript?.trim() || sources.map(({ text }) => text?.trim() ?? '').join('\n\n');
  return text
    .split(/[\r\n]+/)
    .map((line) => line.trim())
    .filter(Boolean);
}

interface LineActions extends Pick<TranscriptCardProps, 'naming' | 'onListen'> {
  nameHint: string;
  listenHint: string;
}

interface SegmentGroupProps extends LineActions {
  segments: readonly TranscriptSegmentRecord[];
  speakerLabel: SpeakerLabelOf;
  /** What the badges of the two subjects say. */
  self: string;
  other: string;
}

const SegmentGroup = memo(function SegmentGroup({
  segments,
  speakerLabel,
  self,
  other,
  ...actions
}: SegmentGroupProps) {
  const badges = { self, other };
  const lines = segments.map((segment) => ({
    segment,
    label: speakerLabel(segment),
    badge: segment.speaker_subject && badges[segment.speaker_subject],
  }));
  return (
    <div className="pv-transcript__group" style={expectedSize(segments.map(({ text }) => text))}>
      {lines.map((line, index) => (
        <SegmentLine
          key={line.segment.segment_id}
          {...line}
          {...actions}
          goesOn={isSameVoice(line, lines[index - 1])}
        />
      ))}
    </div>
  );
});

interface SpokenLine {
  segment: TranscriptSegmentRecord;
  label?: SpeakerLabel | null;
  badge?: string;
}

function isSameVoice({ label, badge }: SpokenLine, before?: SpokenLine): boolean {
  return Boolean(label && label.text === before?.label?.text && badge === before.badge);
}

interface SegmentLineProps extends SpokenLine, LineActions {
  goesOn: boolean;
}

/** Who goes on speaking is named once; the name comes back where a jump lands. */
function SegmentLine({
  segment: { segment_id, speaker_id, speaker_subject, start_ms, text },
  label,
  badge,
  goesOn,
  naming,
  onListen,
  nameHint,
  listenHint,
}: SegmentLineProps) {
  const canBeNamed = speaker_id !== undefined && !goesOn && naming?.canName(speaker_id);
  return (
    <div
      className={`pv-transcript-line ${goesOn ? 'is-continued' : ''}`}
      data-segment-id={segment_id}
      data-transcript-line=""
    >
      {onListen && (
        <button
          type="button"
          className="pv-transcript-line__time pv-clock"
          title={listenHint}
          onClick={() => onListen(start_ms)}
        >
          {formatClock(start_ms / 1000)}
        </button>
      )}
      {(label || badge) && (
        <div className="pv-transcript-line__speaker">
          {label &&
            (canBeNamed ? (
              <button
                type="button"
                className={`pv-speaker-label ${toneClassForName(label.text)}`}
                title={nameHint}
                onClick={() => naming!.name(speaker_id)}
              >
                {label.text}
              </button>
            ) : (
              <SpeakerName {...label} />
            ))}
          {badge && <SpeakerBadge subject={speaker_subject!} text={badge} />}
        </div>
      )}
      <p>{text}</p>
    </div>
  );
}

function SpeakerName({ text, tentative, hint }: SpeakerLabel) {
  return (
    <span
      className={`pv-speaker-label ${tentative ? 'pv-speaker--tentative' : toneClassForName(text)}`}
      title={tentative ? hint : undefined}
    >
      {text}
      {tentative && hint && <span className="pv-sr-only"> {hint}</span>}
    </span>
  );
}

const ParagraphGroup = memo(function ParagraphGroup({ paragraphs }: { paragraphs: readonly string[] }) {
  return (
    <div className="pv-transcript__group" style={expectedSize(paragraphs)}>
      {paragraphs.map((paragraph, index) => (
        <p key={index} className="pv-transcript-line" data-transcript-line="">
          {paragraph}
        </p>
      ))}
    </div>
  );
});

/** What the stylesheet makes a group's height of, for as long as it has never been laid out. */
function expectedSize(texts: readonly string[]): CSSProperties {
  const characters = texts.reduce((sum, { length }) => sum + length, 0);
  return { '--pv-texts': texts.length, '--pv-characters': characters } as CSSProperties;
}
