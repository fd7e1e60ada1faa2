import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import encodeQR from 'qr';

/** What the browser of this worker sees instead of a camera's picture; it looks anew whenever the camera is switched on. */
const picture = join(tmpdir(), `kavro-camera-${process.pid}.y4m`);

export const cameraArgs = [
  '--use-fake-ui-for-media-stream',
  '--use-fake-device-for-media-stream',
  `--use-file-for-fake-video-capture=${picture}`,
];

const [width, height] = [640, 480];
const module = 10;

/** Holds a QR code before the camera; '' is a blank sheet of paper. */
export async function showToCamera(text: string): Promise<void> {
  const code = text ? encodeQR(text, 'raw') : [];
  const [left, top] = [width, height].map((size) => Math.floor((size - code.length * module) / 2)) as [
    number,
    number,
  ];
  const light = Buffer.alloc(width * height, 235);
  for (const [y, row] of code.entries())
    for (const [x, isDark] of row.entries())
      for (let line = 0; isDark && line < module; line++) {
        const start = (top + y * module + line) * width + left + x * module;
        light.fill(16, start, start + module);
      }
  const colour = Buffer.alloc((width * height) / 2, 128);
  const frame = [Buffer.from('FRAME\n'), light, colour];
  const head = Buffer.from(`YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420\n`);
  await writeFile(picture, Buffer.concat([head, ...frame, ...frame]));
}
