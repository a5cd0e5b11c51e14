// Plays what was recorded, from the beginning or from the words that somebody wants to hear.
import {
  useImperativeHandle,
  useRef,
  useState,
  type KeyboardEvent,
  type PointerEvent,
  type Ref,
} from 'react';
import { useTranslation } from 'react-i18next';
import type { AssetDownloadRecord } from '../../../api/records/moment';
import { apiErrorMessage } from '../../../core/errors/apiError';
import { PlaybackGlyph } from '../../../core/ui/PlaybackGlyph';
import { SkinSlot } from '../../../core/ui/SkinSlot';
import { useToast } from '../../../core/ui/toast';
import { usePlaybackSource } from './playbackSource';
import { formatPlaybackTime } from './playbackTime';
import './recordingPlayer.css';

/** With the range's own step, an hour would take 36,000 presses. */
const secondsByKey: Record<string, number> = {
  ArrowLeft: -5,
  ArrowDown: -5,
  ArrowRight: 5,
  ArrowUp: 5,
  PageDown: -60,
  PageUp: 60,
};

/**
 * Lets a parent steer the player through its ref. Positions come in milliseconds, while the player
 * itself counts in seconds.
 */
export interface PlayerControl {
  playFrom(milliseconds: number): void;
  /** Begins there once it is asked to play. */
  standAt(milliseconds: number): void;
}

interface RecordingPlayerProps {
  momentId: number;
  recording: AssetDownloadRecord | null;
  className?: string;
  initialPositionMs?: number;
  ref?: Ref<PlayerControl>;
}

/**
 * The audio element does the playing and its events set the state that is drawn. What is wanted of
 * it, a place and whether to play, waits in next, so that it survives a file that is not loaded
 * yet or has to be replaced.
 */
export function RecordingPlayer({
  momentId,
  recording,
  className = '',
  initialPositionMs = 0,
  ref,
}: RecordingPlayerProps) {
  const { t } = useTranslation();
  const showToast = useToast();
  const audio = useRef<HTMLAudioElement>(null);
  const range = useRef<HTMLInputElement>(null);
  /** Where the sound begins, or goes on, as soon as the file can be played. */
  const next = useRef({ seconds: initialPositionMs / 1000, play: false });
  // Null before the first failure, so that one at position 0 is not taken for a repeated one.
  const failedAt = useRef<number>(null);
  // True from the first play to the end of the recording, pauses included; meanwhile
  // usePlaybackSource keeps its address for the same file.
  const [isInUse, setInUse] = useState(false);
  const [playing, setPlaying] = useState(false);
  const [position, setPosition] = useState(0);
  // 0 until the element reports a finite length; the source's own figure is used until then.
  const [measuredSeconds, setMeasuredSeconds] = useState(0);
  const [source, replaceBrokenSource] = usePlaybackSource(momentId, recording, isInUse);

  // Keeps the wanted place, the element and the drawn position together.
  function seek(seconds: number) {
    const element = audio.current!;
    next.current.seconds = seconds;
    // Before the metadata is there the element is left alone; onLoadedMetadata takes the place
    // from next.
    if (element.readyState >= element.HAVE_METADATA) element.currentTime = seconds;
    setPosition(seconds);
  }

  function play() {
    const element = audio.current!;
    setInUse(true);
    // Set before anything is started, because a file that must first be replaced is played from
    // onLoadedMetadata, which reads this flag.
    next.current.play = true;
    if (element.error) void goOnWithAnotherSource();
    // A file that can't be played says so by an event of its own.
    else element.play().catch(() => undefined);
  }

  function pause() {
    // Also takes back a play that still waits for its file, which would otherwise start once the
    // metadata arrives.
    next.current.play = false;
    audio.current!.pause();
  }

  useImperativeHandle(ref, () => ({
    playFrom(milliseconds) {
      // Without a source nothing is drawn and there is no element; the call is then dropped.
      if (!audio.current) return;
      seek(milliseconds / 1000);
      play();
    },
    standAt(milliseconds) {
      if (!audio.current) return;
      pause();
      seek(milliseconds / 1000);
    },
  }));

  // Runs for the first file and again for each replacement, which is how playback goes on after a
  // change of address.
  function onLoadedMetadata() {
    const element = audio.current!;
    // Kept within the file: 90 seconds wanted of a 60 second recording become 60.
    const start = Math.min(element.duration, Math.max(0, next.current.seconds));
    if (start > 0) {
      element.currentTime = start;
      setPosition(start);
    }
    if (next.current.play) play();
  }

  // A new address reaches the element through the next render, while an unchanged one needs load()
  // to be tried again. Either way onLoadedMetadata takes over from there.
  async function goOnWithAnotherSource() {
    // At 0 the wanted place is kept: with a start at 30 seconds and a failure before the metadata,
    // position is still 0 but next holds 30.
    if (position > 0) next.current.seconds = position;
    try {
      // The same address again is no news to the element.
      if ((await replaceBrokenSource()) === source?.url) audio.current?.load();
    } catch (failure) {
      setPlaying(false);
      // The metadata is fetched unasked, so a failure is told only to somebody who wanted to
      // listen.
      if (next.current.play) showToast(apiErrorMessage(failure), 'error');
    }
  }

  // The first failure at a position brings another source; a second one at that same position ends
  // the attempts, which keeps a broken file from being fetched over and over.
  function onError() {
    // Broken at the same place again, it is the file and not its address.
    const isHopeless = failedAt.current === position;
    failedAt.current = position;
    if (!isHopeless) void goOnWithAnotherSource();
    else {
      setPlaying(false);
      if (next.current.play) showToast(t('common.loadFailed'), 'error');
    }
  }

  if (!source) return null;
  // With neither length known this is 0, which disables the range and keeps progress from dividing
  // by zero.
  const duration = measuredSeconds || source.durationSec;
  const progress = duration > 0 ? Math.min(1, position / duration) : 0;

  /** The range would take touches only on its thumb, and misses the place that is meant by half of the thumb's width. */
  function onPointer({ currentTarget, pointerId, buttons, clientX }: PointerEvent) {
    // Only the main button alone, or a touch, counts; moves with nothing pressed are ignored.
    if (buttons !== 1) return;
    // Moves keep arriving here when the pointer leaves the rail while dragging.
    currentTarget.setPointerCapture(pointerId);
    const { left, width } = currentTarget.getBoundingClientRect();
    // On a rail that starts at 100 and is 400 wide, a pointer at 200 is a quarter of the way: 30
    // seconds of 120. Beyond either end the share stays at 0 or 1.
    seek(Math.min(1, Math.max(0, (clientX - left) / width)) * duration);
  }

  function onKeyDown(event: KeyboardEvent) {
    const seconds = secondsByKey[event.key];
    // Other keys, such as Home and End, are left to the range, and combinations with Alt, Ctrl or
    // Meta to the browser.
    if (!seconds || event.altKey || event.ctrlKey || event.metaKey) return;
    // Otherwise the range would add its own step and report a second change.
    event.preventDefault();
    // Five seconds on from 58 in a recording of 60 gives 60.
    seek(Math.min(duration, Math.max(0, position + seconds)));
  }

  return (
    <section
      className={`pv-card pv-recording ${isInUse ? 'is-in-use' : ''} ${className}`}
      aria-label={t('detail.originalRecording')}
    >
      <header className="pv-recording__head">
        <h3 className="pv-recording__title">{t('detail.originalRecording')}</h3>
        <span className="pv-recording__file pv-truncate" title={source.filename}>
          {source.filename}
        </span>
      </header>
      <div className="pv-player">
        <button
          type="button"
          className="pv-player__toggle"
          aria-label={playing ? t('detail.pauseRecording') : t('detail.playRecording')}
          onClick={playing ? pause : play}
        >
          <SkinSlot name="player.toggle" playing={playing} fallback={<PlaybackGlyph playing={playing} />} />
        </button>
        <div className="pv-player__track">
          <div
            className="pv-player__rail"
            onPointerDown={onPointer}
            onPointerMove={onPointer}
            onClick={() => range.current?.focus()}
          >
            <SkinSlot
              name="player.rail"
              progress={progress}
              fallback={<div className="pv-player__fill" style={{ width: `${progress * 100}%` }} />}
            />
            <input
              ref={range}
              type="range"
              className="pv-player__seek"
              min={0}
              max={duration}
              step={0.1}
              value={position}
              disabled={duration === 0}
              aria-label={t('detail.seekRecording')}
              aria-valuetext={`${formatPlaybackTime(position)} / ${formatPlaybackTime(duration)}`}
              onChange={({ target }) => seek(target.valueAsNumber)}
              onKeyDown={onKeyDown}
            />
          </div>
          <div className="pv-player__time">
            <span>{formatPlaybackTime(position)}</span>
            <span>{formatPlaybackTime(duration)}</span>
          </div>
        </div>
      </div>
      <audio
        ref={audio}
        src={source.url}
        preload="metadata"
        onLoadedMetadata={onLoadedMetadata}
        onDurationChange={({ currentTarget: { duration } }) =>
          setMeasuredSeconds(Number.isFinite(duration) ? duration : 0)
        }
        onTimeUpdate={({ currentTarget }) => setPosition(currentTarget.currentTime)}
        onPlay={() => setPlaying(true)}
        onPause={() => setPlaying(false)}
        onEnded={() => {
          // The next play begins at the start, and a file that loads in the meantime stays silent.
          next.current = { seconds: 0, play: false };
          // From here on a newly signed address may replace the old one again.
          setInUse(false);
          setPlaying(false);
          setPosition(0);
        }}
        onError={onError}
      />
    </section>
  );
}
