import { Pause, Play } from 'lucide-react';

/** The face of a play button: what a press will do. */
export function PlaybackGlyph({ playing, size = 18 }: { playing: boolean; size?: number }) {
  return playing ? (
    <Pause size={size} aria-hidden="true" />
  ) : (
    <Play size={size} fill="currentColor" aria-hidden="true" />
  );
}
