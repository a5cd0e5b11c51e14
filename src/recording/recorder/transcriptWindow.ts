// The desktop shell's floating window: shows the live transcript or the live notes while the user works elsewhere.
import { reportRuntimeError } from '../../core/errors/report';
import { i18n } from '../../core/language/i18n';
import { transcriptWindowBridge, type Unsubscribe } from '../../core/platform/desktopBridge';
import { routes } from '../../core/routes';
import { designTokenRgbList } from '../../core/ui/designTokens';
import type { TranscribeStatus } from '../live/channel';
import { realtimeStatusLabel, silenceText, useRecorderStore, type RecorderState } from './recorderStore';

/** Calls back with the path at once, and after every change. */
export type FollowPath = (listener: (path: string) => void) => Unsubscribe;

type WindowMode = 'transcript' | 'summary';

/** In the words of the shell. */
function realtimeConnectionState(status: TranscribeStatus): string {
  if (status === 'live') return 'connected';
  if (status === 'reconnecting') return status;
  return status === 'degraded' ? 'disconnected' : 'connecting';
}

function transcriptWindowState(recorder: RecorderState, mode: WindowMode) {
  const { transcribeStatus, transcribeDegradedRetrying, silence, liveSummary } = recorder;
  return {
    phase: recorder.recording ? 'recording' : 'starting',
    connectionState: realtimeConnectionState(transcribeStatus),
    connectionLabel: silence
      ? silenceText(silence)
      : realtimeStatusLabel(transcribeStatus, transcribeDegradedRetrying),
    elapsed: recorder.elapsed,
    lines: recorder.segments.map(({ id, text, speaker = '', segment_id }) => ({
      id,
      text,
      speaker,
      segment_id,
    })),
    interim: recorder.partialSegment?.text ?? '',
    mode,
    summaryMarkdown: liveSummary.markdown,
    summaryInfoLabel: i18n.t('record.liveSummaryInfo'),
    summaryBlocks: liveSummary.blocks.map(
      ({ block_id, markdown, block_type, content_format, content, segment_ids }) => ({
        block_id,
        markdown,
        block_type,
        content_format,
        content,
        segment_ids,
      }),
    ),
    summarySeed: designTokenRgbList('--pv-accent'),
  };
}

type TranscriptWindowState = ReturnType<typeof transcriptWindowState>;

/** Whatever the window shows; the recorder replaces lists and notes whenever they change. */
function shownParts(recorder: RecorderState, mode: WindowMode): unknown[] {
  return [
    recorder.segments,
    recorder.partialSegment,
    recorder.liveSummary,
    recorder.elapsed,
    recorder.recording,
    recorder.silence,
    recorder.transcribeStatus,
    recorder.transcribeDegradedRetrying,
    recorder.transcribeReconnecting,
    mode,
  ];
}

let openByHand: (() => Promise<boolean>) | undefined;

/** False when there is no window, or nothing to show in it. */
export async function openTranscriptWindow(): Promise<boolean> {
  return (await openByHand?.()) ?? false;
}

export function mirrorTranscriptWindow(followPath: FollowPath): Unsubscribe {
  const shellWindow = transcriptWindowBridge();
  if (!shellWindow) return () => undefined;
  let mode: WindowMode = 'transcript';
  /** What the window was told last; none while nothing is recorded. */
  let told: unknown[] | undefined;
  let hasFailed = false;

  /** Without a stylesheet there is no state to show. Raised here, that would break whoever has just changed the recorder. */
  function show<Answer>(tell: (state: TranscriptWindowState) => Answer): Answer | undefined {
    try {
      return tell(transcriptWindowState(useRecorderStore.getState(), mode));
    } catch (failure) {
      if (!hasFailed) reportRuntimeError(failure);
      hasFailed = true;
      return undefined;
    }
  }

  const openIfRecording = () => {
    if (told) void show((state) => shellWindow.open(state));
  };

  function sync(): void {
    const recorder = useRecorderStore.getState();
    if (!recorder.recording && !recorder.starting) {
      if (told) shellWindow?.close();
      told = undefined;
      return;
    }
    const parts = shownParts(recorder, mode);
    if (told && parts.every((part, index) => part === told![index])) return;
    told = parts;
    show((state) => shellWindow?.update(state));
  }

  sync();
  openByHand = async () =>
    (told && (await show((state) => shellWindow.open(state, { userInitiated: true })))) ?? false;
  let wasOnRecordPage = false;
  const disposers = [
    useRecorderStore.subscribe(sync),
    shellWindow.onAppDeactivated(openIfRecording),
    followPath((path) => {
      const isOnRecordPage = path === routes.record;
      if (wasOnRecordPage && !isOnRecordPage) openIfRecording();
      wasOnRecordPage = isOnRecordPage;
    }),
    shellWindow.onAction((action) => {
      if (action === 'done') {
        useRecorderStore.getState().stopRecording();
        return;
      }
      mode = action === 'mode-summary' ? 'summary' : 'transcript';
      told = told && [];
      sync();
    }),
  ];
  return () => {
    disposers.forEach((dispose) => dispose());
    openByHand = undefined;
  };
}
