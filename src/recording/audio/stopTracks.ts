/** Lets go of the microphone, or of whatever else the stream comes from. */
export function stopTracks(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}
