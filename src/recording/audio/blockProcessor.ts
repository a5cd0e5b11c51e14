// Runs where the browser mixes its sound: gathers it into blocks, whatever the page is busy with.

/** 64 ms at 16 kHz: so much later a word is heard at the other end. */
const blockFrames = 1024;

// The types of this place are not part of the page's.
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

class BlockProcessor extends AudioWorkletProcessor {
  private block = new Float32Array(blockFrames);
  private filled = 0;

  process([input]: Float32Array[][]): boolean {
    const samples = input?.[0];
    if (!samples) return true;
    this.block.set(samples, this.filled);
    this.filled += samples.length;
    if (this.filled === blockFrames) {
      this.port.postMessage(this.block, [this.block.buffer]);
      this.block = new Float32Array(blockFrames);
      this.filled = 0;
    }
    return true;
  }
}

registerProcessor('blocks', BlockProcessor);
