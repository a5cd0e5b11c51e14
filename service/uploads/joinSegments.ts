// Makes one recording of segments that are files of their own. Put behind each other as bytes, only the first would play.
import {
  ALL_FORMATS,
  EncodedAudioPacketSource,
  EncodedPacket,
  EncodedPacketSink,
  FilePathSource,
  Input,
  Mp3OutputFormat,
  Mp4OutputFormat,
  Output,
  StreamTarget,
  WebMOutputFormat,
  type AudioCodec,
  type InputAudioTrack,
  type OutputFormat,
  type StreamTargetChunk,
} from 'mediabunny';
import { open, type FileHandle } from 'node:fs/promises';
import { setImmediate as letOthersWork } from 'node:timers/promises';

export interface Segment {
  file: string;
  /** Where it begins in the recording. */
  startMs: number;
}

export interface Joined {
  mimeType: string;
  durationMs: number;
  /** The positions in the list of segments that can't be read. */
  unreadable: number[];
}

/** The sound that a segment holds; 0 for a file that was begun and never filled. Raises when it is no sound file. */
export async function durationOf(file: string): Promise<number> {
  return reading(file, async (track) => (track ? Math.round((await track.computeDuration()) * 1000) : 0));
}

/**
 * Copies the encoded sound, so nothing is lost and hours take seconds. Raises when no segment can be read: a single bad
 * one costs its own minute only. Raises for every fault of the disk, too: the next try may do better.
 */
export async function joinSegments(segments: readonly Segment[], target: string): Promise<Joined> {
  const unreadable: number[] = [];
  const joined = await open(target, 'w');
  let writer: Writer | undefined;
  try {
    for (const [index, { file, startMs }] of segments.entries()) {
      try {
        await reading(file, async (track) => {
          if (!track) return;
          writer ??= await openWriter(track, joined);
          await writer.append(track, startMs / 1000);
        });
      } catch (error) {
        if (error instanceof WriteError) throw error.cause;
        if ((error as NodeJS.ErrnoException).syscall) throw error;
        unreadable.push(index);
      }
    }
    if (!writer) throw new Error('There is no sound in this recording.');
    return { ...(await writer.end()), unreadable };
  } catch (error) {
    await writer?.cancel();
    throw error;
  } finally {
    await joined.close();
  }
}

async function reading<T>(file: string, read: (track: InputAudioTrack | null) => Promise<T>): Promise<T> {
  const input = new Input({ source: new FilePathSource(file), formats: ALL_FORMATS });
  try {
    return await read(await input.getPrimaryAudioTrack());
  } finally {
    input.dispose();
  }
}

/**
 * A page tells when a recorder began, and a busy one tells it late, while the sound itself goes on without a gap. Only what is beyond
 * that was really left out between two segments, or recorded twice.
 */
const toleranceSec = 0.25;

/** Some milliseconds of work; whoever speaks live can't wait longer. */
const packetsAtOnce = 1000;

/** Nothing is heard in it. Some pauses last for hours, so it is as long as a packet can be. */
function silenceIn(codec: AudioCodec, { numberOfChannels, sampleRate }: AudioDecoderConfig) {
  const packet = (seconds: number, ...bytes: number[]) =>
    new EncodedPacket(Uint8Array.from(bytes), 'key', 0, seconds);
  if (codec === 'opus') return packet(0.12, 0xfb, 6, ...Array.from({ length: 6 }, () => [0xff, 0xfe]).flat());
  if (codec !== 'aac') return undefined;
  const bytes = numberOfChannels === 1 ? [0, 0, 0, 0x07] : [0x20, 0, 0, 0, 0, 0, 0x0e];
  return packet(1024 / sampleRate, ...bytes);
}

/**
 * Silence in the codec's mode for speech. A decoder carries on where the last sound ended, which cracks when another encoder began the
 * next one; after a change of mode it begins anew.
 */
const opusReset = new EncodedPacket(Uint8Array.of(0x00, 0x08, 0xa6, 0x8f, 0xa8, 0xc0), 'key', 0, 0.01);

/** Not the segment's fault but the disk's: the whole recording has to be joined again. */
class WriteError extends Error {}

interface Writer {
  append(track: InputAudioTrack, startSec: number): Promise<void>;
  end(): Promise<{ mimeType: string; durationMs: number }>;
  cancel(): Promise<void>;
}

async function openWriter(like: InputAudioTrack, file: FileHandle): Promise<Writer> {
  const codec = await like.getCodec();
  const decoderConfig = await like.getDecoderConfig();
  if (!codec || !decoderConfig) throw new Error('The sound is of an unknown kind.');
  const format = formatFor(codec);
  const output = new Output({ format, target: targetOf(file) });
  const sound = new EncodedAudioPacketSource(codec);
  output.addAudioTrack(sound);
  await output.start();
  const description = { decoderConfig };
  const silence = silenceIn(codec, decoderConfig);
  let endSec = 0;
  let packetSec = 0;
  let packetCount = 0;

  async function add(packet: EncodedPacket): Promise<void> {
    // The last one before a pause or the end may not know how long it is.
    if (packet.duration > 0 && packet.duration < toleranceSec) packetSec = packet.duration;
    const placed = packet.clone({ timestamp: endSec, duration: packetSec });
    await sound.add(placed, description).catch((cause: unknown) => {
      throw new WriteError('', { cause });
    });
    endSec += packetSec;
    if (++packetCount % packetsAtOnce === 0) await letOthersWork();
  }

  /** A gap left empty would not do: players skip it and lose count. */
  async function addSilence(seconds: number): Promise<void> {
    if (!silence) return;
    const end = endSec + seconds - silence.duration / 2;
    while (endSec < end) await add(silence);
  }

  return {
    async append(track, startSec) {
      // Some recorders leave something out between two segments, others record a little too much. Either way, a long recording
      // would get out of step with its transcript.
      const lateSec = startSec - endSec;
      await addSilence(lateSec - toleranceSec);
      if (codec === 'opus' && endSec > 0) await add(opusReset);
      const packets: EncodedPacket[] = [];
      for await (const packet of new EncodedPacketSink(track).packets()) packets.push(packet);
      const surplus = quietestOf(packets, -lateSec - toleranceSec);
      let beganSec = endSec - (packets[0]?.timestamp ?? 0);
      for (const packet of packets) {
        if (surplus.has(packet)) {
          beganSec -= packet.duration;
          continue;
        }
        // The microphone may give nothing for a while, as during a phone call.
        const pauseSec = beganSec + packet.timestamp - endSec;
        if (pauseSec > toleranceSec) await addSilence(pauseSec);
        await add(packet);
      }
    },
    async end() {
      await output.finalize();
      // The formats call themselves "video/…", for what they could hold.
      const mimeType = format.mimeType.replace('video/', 'audio/');
      return { mimeType, durationMs: Math.round(endSec * 1000) };
    },
    cancel: () => output.cancel(),
  };
}

/** No longer than this together, where least is missed: the smallest packet holds the quietest moment. */
function quietestOf(packets: readonly EncodedPacket[], seconds: number): Set<EncodedPacket> {
  const quietest = new Set<EncodedPacket>();
  let leftSec = seconds;
  const ofKnownLength = packets.filter(({ duration }) => duration > 0);
  for (const packet of ofKnownLength.sort((one, other) => one.byteLength - other.byteLength)) {
    if (packet.duration > leftSec) break;
    quietest.add(packet);
    leftSec -= packet.duration;
  }
  return quietest;
}

function targetOf(file: FileHandle): StreamTarget {
  const writable = new WritableStream<StreamTargetChunk>({
    async write({ data, position }) {
      // A disk that fills up takes a part without a word, and fails with the rest only.
      for (let done = 0; done < data.length;) {
        done += (await file.write(data, done, data.length - done, position + done)).bytesWritten;
      }
    },
  });
  return new StreamTarget(writable, { chunked: true });
}

/** The kind of file that every browser plays with this sound in it, wherever the sound comes from. */
function formatFor(codec: AudioCodec): OutputFormat {
  if (codec === 'opus' || codec === 'vorbis') return new WebMOutputFormat();
  if (codec === 'mp3') return new Mp3OutputFormat();
  return new Mp4OutputFormat({ fastStart: false });
}
