// Plays the sample meeting through the record page's live view, as the recorder would.
import { useEffect, useMemo, useState } from 'react';
import type { LiveRecording } from '../../../pages/record/live/LiveRecordingView';
import { useSoundLevels } from '../../../recording/recorder/recorderStore';
import { meetingAt, sampleMeeting } from './sampleMeeting';

/** Speech recognition corrects itself a few times a second. */
const updateMilliseconds = 250;
/** Four thousand lines and three hundred notes, in three hours. */
const longMeetingRepeats = 130;

interface Options {
  language: string;
  /** Seconds into the meeting. */
  from: number;
  playing: boolean;
  long: boolean;
}

export function useSampleRecording({ language, from, playing, long }: Options) {
  const meeting = useMemo(() => sampleMeeting(language, long ? longMeetingRepeats : 1), [language, long]);
  const [seconds, setSeconds] = useState(from);

  useEffect(() => {
    if (!playing) return;
    const timer = setInterval(
      () => setSeconds((before) => before + updateMilliseconds / 1000),
      updateMilliseconds,
    );
    return () => clearInterval(timer);
  }, [playing]);

  // Somebody who speaks four syllables a second, and breathes now and then.
  useEffect(() => {
    const levels = Array.from({ length: 16 }, (_, index) => {
      const syllable = seconds * 4 - index / 4;
      return Math.sin(syllable / 3) > -0.7 ? Math.abs(Math.sin(syllable * Math.PI + index)) : 0;
    });
    useSoundLevels.setState(levels, true);
  }, [seconds]);

  const { elapsed, ...heard } = useMemo(() => meetingAt(meeting, seconds), [meeting, seconds]);
  const recording: Omit<LiveRecording, 'stopRecording' | 'stopping'> = {
    recording: true,
    elapsed: elapsed * (long ? 2.7 : 1),
    microphone: 'Desk microphone',
    silence: null,
    error: null,
    transcribeStatus: 'live',
    transcribeDegradedRetrying: false,
    transcribeAudioDropped: false,
    ...heard,
  };
  return recording;
}
