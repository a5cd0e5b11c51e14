// Encodes the sound that it is started with. Plain JavaScript, since a worker starts without the TypeScript loader.
import { parentPort, workerData } from 'node:worker_threads';
import { createMp3Encoder } from 'wasm-media-encoders';

const { sound, sampleRate } = workerData;
const encoder = await createMp3Encoder();
encoder.configure({ sampleRate, channels: 1, bitrate: 32 });
// Each answer lies in the encoder's own memory until the next call.
const pieces = [new Uint8Array(encoder.encode([sound])), new Uint8Array(encoder.finalize())];
parentPort.postMessage(new Uint8Array(Buffer.concat(pieces)));
