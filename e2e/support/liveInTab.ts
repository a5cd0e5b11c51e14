// Runs in the tab of a test (liveChannel.spec.ts): somebody speaks, and the client's channel hears it.
import { startLanguage } from '../../src/core/language/i18n';
import { newTraceId } from '../../src/core/live/traceContext';
import { openBlockSource } from '../../src/recording/audio/blockSource';
import { speechSampleRate } from '../../src/recording/audio/pcm';
import { createOwnerScope } from '../../src/recording/base/ownerScope';
import { startRealtimeChannel, type LiveView } from '../../src/recording/live/channel';

/** Speaks the words of a sound file once, then is silent. */
export async function speak(address: string) {
  await startLanguage('en');
  const context = new AudioContext();
  const sound = await context.decodeAudioData(await (await fetch(address)).arrayBuffer());
  const speaker = new AudioBufferSourceNode(context, { buffer: sound });
  // Stands in for a real microphone: the sound goes into a stream and not to the context's own
  // destination, so the tab plays nothing aloud.
  const microphone = context.createMediaStreamDestination();
  speaker.connect(microphone);

  // Each change that the channel reports is laid over the earlier ones. state() can be called only
  // once they have brought segments and liveSummary.
  const view = {} as LiveView;
  const moments: number[] = [];
  const errors: (string | null)[] = [];
  const source = openBlockSource(microphone.stream, {
    sampleRate: speechSampleRate,
    // The channel is declared below because it needs this source's sample rate, so no block may
    // arrive before that declaration has run.
    onBlock: (...block) => channel.hear(...block),
  });
  const channel = startRealtimeChannel({
    sampleRate: source.sampleRate,
    title: 'Reading',
    traceId: newTraceId(),
    scope: createOwnerScope(1),
    onChange: (change) => Object.assign(view, change),
    onMoment: (momentId) => moments.push(momentId),
    onError: (text) => errors.push(text),
    onRunFailed: (text) => errors.push(text),
  });
  // Started last, so that no word is spoken before there is a channel to hear it.
  speaker.start();

  return {
    state: () => ({
      status: view.transcribeStatus,
      lines: view.segments.map(({ text }) => text),
      open: view.partialSegment?.text ?? '',
      notes: view.liveSummary.revision,
      isSoundLost: view.transcribeAudioDropped,
      spokenSec: context.currentTime,
      moments,
      errors,
    }),
    async stop() {
      // The source closes first, so that no further block reaches a channel that is finishing. The
      // time waited includes the call of finish().
      source.close();
      channel.markStopping();
      const began = performance.now();
      const handshake = channel.finish();
      await handshake.wait();
      const { momentId, transcriptPreview } = handshake;
      return { momentId, transcriptPreview, waitedMs: performance.now() - began };
    },
  };
}
