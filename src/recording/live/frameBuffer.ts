// The last two minutes of a recording's sound as numbered frames. After a lost connection all of them are sent again under
// the same numbers, and the service leaves out what it has heard.

export interface AudioFrame {
  /** From 1 in each session. A pause leaves out as many as it would have had, so that the service knows when the sound was recorded. */
  sequence: number;
  /** 16-bit little-endian samples of one channel. */
  audio: Uint8Array;
}

const bytesPerSample = 2;
const keptSeconds = 125;

/** 4 MB at 16 kHz. */
export function frameBufferBytes(sampleRate: number): number {
  return Math.ceil(sampleRate) * bytesPerSample * keptSeconds;
}

export class FrameBuffer {
  readonly #maximumBytes: number;
  #frames: AudioFrame[] = [];
  #bytes = 0;
  #lastSequence = 0;
  /** How many at the end still have to be sent on the present connection. */
  #unsent = 0;
  /** The highest number sent on any connection of the session. */
  #sentUpTo = 0;
  /** What had been sent when the connection was lost; none while the service answers. */
  #sentBeforeLoss: number | undefined;

  constructor(maximumBytes: number) {
    this.#maximumBytes = maximumBytes;
  }

  get lastSequence(): number {
    return this.#lastSequence;
  }

  get unsentCount(): number {
    return this.#unsent;
  }

  /** The oldest that still has to be sent. */
  get nextUnsent(): AudioFrame | undefined {
    return this.#frames[this.#frames.length - this.#unsent];
  }

  /**
   * The newest sound always stays. Answers whether older sound had to go that the service has never heard.
   * @param missing frames that a pause would have had before this one
   */
  add(audio: Uint8Array, missing = 0): boolean {
    if (audio.length === 0) return false;
    this.#lastSequence += missing + 1;
    this.#frames.push({ sequence: this.#lastSequence, audio });
    this.#bytes += audio.length;
    this.#unsent++;
    let isSoundLost = false;
    while (this.#bytes > this.#maximumBytes && this.#frames.length > 1) {
      const oldest = this.#frames.shift()!;
      this.#bytes -= oldest.audio.length;
      if (this.#unsent > this.#frames.length) {
        this.#unsent--;
        isSoundLost ||= oldest.sequence > (this.#sentBeforeLoss ?? this.#sentUpTo);
      }
    }
    return isSoundLost;
  }

  markSent(): void {
    this.#sentUpTo = Math.max(this.#sentUpTo, this.nextUnsent?.sequence ?? 0);
    this.#unsent--;
  }

  /** A new connection of the same session begins. */
  sendAllAgain(): void {
    this.#unsent = this.#frames.length;
  }

  /** What is sent from now on may never arrive. */
  connectionLost(): void {
    this.#sentBeforeLoss ??= this.#sentUpTo;
  }

  /** Whatever was sent arrives. */
  serviceAnswered(): void {
    this.#sentBeforeLoss = undefined;
  }

  /** Where a session has to begin that replaces one which the service has lost: everything, if it was never cut off. */
  get unheardFrom(): number {
    return this.#sentBeforeLoss === undefined ? 1 : this.#sentBeforeLoss + 1;
  }

  /** Where a session has to begin that follows one which the service has ended. */
  get neverSentFrom(): number {
    return this.#sentUpTo + 1;
  }

  /** A new session begins with what is kept from this frame on, numbered anew. */
  startAnewFrom(sequence: number): void {
    const kept = this.#frames.filter((frame) => frame.sequence >= sequence);
    const before = (kept[0]?.sequence ?? this.#lastSequence + 1) - 1;
    this.#frames = kept.map((frame) => ({ ...frame, sequence: frame.sequence - before }));
    this.#bytes = kept.reduce((bytes, { audio }) => bytes + audio.length, 0);
    this.#lastSequence -= before;
    this.#unsent = kept.length;
    this.#sentUpTo = 0;
    this.#sentBeforeLoss = undefined;
  }
}
