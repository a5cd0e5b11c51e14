// Runs in the page that records, from its first moment on: notes when sound is heard, handled and sent.

/** Milliseconds of the page's clock, unless the name says otherwise. */
interface Watched {
  /** When the first recorder began to hear. */
  startedAt?: number;
  /** How long each block of sound kept the page. */
  blocks: { at: number; tookMs: number }[];
  /** Scripts that kept the page busy for so long that people notice. */
  longScripts: { at: number; tookMs: number; name: string }[];
  /** When somebody began to speak. */
  beginnings: number[];
  /** What stood in the live transcript from when on. */
  screens: Screen[];
  /** Every connection for live transcription, and when its sound was sent. */
  connections: { socket: WebSocket; sent: { at: number; message: Uint8Array }[] }[];
  microphone?: MediaStream;
}

export interface Screen {
  at: number;
  lines: string[];
  /** What is being said. */
  open: string;
}

declare global {
  interface Window {
    watched: Watched;
  }
}

/** Above breath and noise, below a voice. */
export const loudness = 0.05;
export const pauseMs = 250;

export const longTaskMs = 50;

interface FrameTiming extends PerformanceEntry {
  scripts: { invoker: string; startTime: number; duration: number }[];
}

export function watchRecorder(settings: { loudness: number; pauseMs: number; longTaskMs: number }): void {
  const watched: Watched = {
    blocks: [],
    longScripts: [],
    beginnings: [],
    screens: [],
    connections: [],
  };
  window.watched = watched;

  const { get: portOf } = Object.getOwnPropertyDescriptor(AudioWorkletNode.prototype, 'port')!;
  Object.defineProperty(AudioWorkletNode.prototype, 'port', {
    get(this: AudioWorkletNode): MessagePort {
      const port: MessagePort = portOf!.call(this);
      port.addEventListener = (type: string, handle: EventListenerOrEventListenerObject) => {
        // By this name, a trace of the browser tells what the block alone has cost.
        function takeSoundBlock(event: Event): void {
          const at = performance.now();
          (handle as EventListener)(event);
          watched.blocks.push({ at, tookMs: performance.now() - at });
        }
        MessagePort.prototype.addEventListener.call(port, type, takeSoundBlock);
      };
      return port;
    },
  });

  new PerformanceObserver((list) => {
    for (const frame of list.getEntries() as FrameTiming[])
      for (const { invoker, startTime, duration } of frame.scripts)
        if (duration >= settings.longTaskMs)
          watched.longScripts.push({ at: startTime, tookMs: duration, name: invoker });
  }).observe({ type: 'long-animation-frame' });

  const start = MediaRecorder.prototype.start;
  MediaRecorder.prototype.start = function (...given) {
    this.addEventListener('start', () => (watched.startedAt ??= performance.now()));
    return start.apply(this, given);
  };

  const { mediaDevices } = navigator;
  const getUserMedia = mediaDevices?.getUserMedia.bind(mediaDevices);
  if (getUserMedia)
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await getUserMedia(constraints);
      watched.microphone = stream;
      listen(stream);
      return stream;
    };

  function listen(stream: MediaStream): void {
    const context = new AudioContext();
    const ear = context.createAnalyser();
    ear.fftSize = 1024;
    context.createMediaStreamSource(stream).connect(ear);
    const samples = new Float32Array(ear.fftSize);
    let lastLoudAt = -Infinity;
    setInterval(() => {
      ear.getFloatTimeDomainData(samples);
      if (!samples.some((sample) => Math.abs(sample) > settings.loudness)) return;
      const now = performance.now();
      if (now - lastLoudAt > settings.pauseMs) watched.beginnings.push(now);
      lastLoudAt = now;
    }, 20);
  }

  const send = WebSocket.prototype.send;
  WebSocket.prototype.send = function (message) {
    if (this.url.includes('/realtime/transcribe')) {
      let connection = watched.connections.find(({ socket }) => socket === this);
      if (!connection) watched.connections.push((connection = { socket: this, sent: [] }));
      connection.sent.push({ at: performance.now(), message: message as Uint8Array });
    }
    send.call(this, message);
  };

  let shown = '';
  new MutationObserver(() => {
    const textsOf = (selector: string) =>
      [...document.querySelectorAll(selector)].map(({ textContent }) => textContent ?? '');
    const lines = textsOf('.pv-live-line__text');
    const [open = ''] = textsOf('.pv-live-line--partial');
    const all = [...lines, open].join('\n');
    if (all === shown) return;
    shown = all;
    watched.screens.push({ at: performance.now(), lines, open });
  }).observe(document, { childList: true, subtree: true, characterData: true });
}
