import { rmSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import encodeQR from 'qr';

/** What the browser of this worker sees instead of a camera's picture; it looks anew whenever the camera is switched on. */
const picture = join(tmpdir(), `kavro-camera-${process.pid}.y4m`);

process.once('exit', () => rmSync(picture, { force: true }));

export const cameraArgs = [
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
  `--use-file-for-fake-video-capture=${picture}`,
];

const [width, height] = [640, 480];
const module = 10;
/** Nobody holds a phone straight: the code is turned, and its upper edge is farther away. */
const [turn, tilt] = [0.2, 0.0016];

/** Holds a QR code before the camera; '' is a blank sheet of paper. */
export async function showToCamera(text: string): Promise<void> {
  const code = text ? encodeQR(text, 'raw') : [];
  const light = Buffer.alloc(width * height, 235);
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const [right, down] = [x - width / 2, y - height / 2];
      const distance = module * (1 + tilt * down);
      const [column, row] = [right - turn * down, 1.4 * down + turn * right].map((at) =>
        Math.floor(at / distance + code.length / 2),
      );
      if (code[row!]?.[column!]) light[y * width + x] = 16;
    }
  const colour = Buffer.alloc((width * height) / 2, 128);
  const frame = [Buffer.from('FRAME\n'), light, colour];
  const head = Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420\n`);
  await writeFile(picture, Buffer.concat([head, ...frame, ...frame]));
}
