// Draws a walker's map of a landscape that nobody has seen: hills with contour lines, a lake, a path.
import { crc32, deflateSync } from 'node:zlib';

type Colour = [red: number, green: number, blue: number];

const width = 960;
const height = 640;
const levels = 14;
const waterLevel = 0.16;
const lowland: Colour = [206, 226, 190];
const highland: Colour = [246, 236, 214];
const water: Colour = [150, 196, 220];
const contour: Colour = [176, 148, 110];
const path: Colour = [196, 62, 48];

/** PNG. Another number gives another landscape. */
export function drawMap(number: number): Uint8Array {
  const hills = Array.from({ length: 9 }, (_, index) => ({
    x: scatter(number * 31 + index),
    y: scatter(number * 57 + index + 20),
    size: 0.08 + 0.14 * scatter(number * 13 + index + 40),
  }));
  const heightAt = (x: number, y: number) =>
    hills.reduce(
      (sum, hill) =>
        sum + 0.5 * Math.exp(-(((x - hill.x) * 1.5) ** 2 + (y - hill.y) ** 2) / (2 * hill.size ** 2)),
      0,
    );
  const pathAt = (x: number) => 0.5 + 0.22 * Math.sin(x * 7 + number) + 0.06 * Math.sin(x * 23);

  // One column and one row more, so that every point has a neighbour on the right and below.
  const stride = width + 1;
  const heights = Float32Array.from({ length: stride * (height + 1) }, (_, index) =>
    heightAt((index % stride) / width, Math.floor(index / stride) / height),
  );
  const levelOf = (index: number) => Math.floor(heights[index]! * levels);

  const pixels = Buffer.alloc((width * 3 + 1) * height);
  for (let row = 0; row < height; row += 1)
    for (let column = 0; column < width; column += 1) {
      const index = row * stride + column;
      const ground = heights[index]!;
      const isContour = levelOf(index) !== levelOf(index + 1) || levelOf(index) !== levelOf(index + stride);
      const isPath = Math.abs(row - pathAt(column / width) * height) < 2.5 && column % 22 < 15;
      const land = mixed(lowland, highland, Math.min(1, ground));
      const colour = isPath ? path : ground < waterLevel ? water : isContour ? contour : land;
      pixels.set(colour, row * (width * 3 + 1) + 1 + column * 3);
    }
  return pngOf(pixels);
}

/** The same number always gives the same place between 0 and 1. */
function scatter(number: number): number {
  const value = Math.sin(number * 12.9898) * 43758.5453;
  return value - Math.floor(value);
}

function mixed(one: Colour, other: Colour, share: number): Colour {
  return one.map((value, index) => Math.round(value + (other[index]! - value) * share)) as Colour;
}

function pngOf(pixels: Buffer): Uint8Array {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // 8 bits a colour, red, green and blue.
  header.set([8, 2], 8);
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
  return Buffer.concat([
    signature,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(name: string, content: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(name), content]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(content.length);
  const checksum = Buffer.alloc(4);
  checksum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, checksum]);
}
