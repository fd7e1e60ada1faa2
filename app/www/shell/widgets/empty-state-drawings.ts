/*
 * Holds the pictures for empty lists as plain data: each is a list of layers, painted from first
 * to last, with a tone and an SVG outline. Tones instead of colours let one drawing suit any
 * theme. Cut-outs do much of the work. In search, a cut circle of radius 28 leaves a gap of 4
 * around the full one of 24, and a cut of 17 then opens the lens. A name missing from the record
 * gives undefined at run time, although the type doesn't say so.
 */
import { box, circle } from '../drawings/outlines';

/**
 * A shape's tone: light, middle or full strength of the drawing's colour, a cut-out that shows the ground, or
 * a line. Later shapes lie over earlier ones.
 */
export type Tone = 'light' | 'middle' | 'full' | 'cut' | 'line';
/**
 * A layer is a tone, an outline and, if needed, an SVG transform: rotate(-12 74 56) tilts the rear
 * card about its own middle, as 30 + 88 / 2 = 74 and 28 + 56 / 2 = 56. Several shapes of one tone
 * may be joined into one outline, but each added piece must begin with a capital M, or it would be
 * placed from where the last one ended. Order matters: in gift, the ribbon is cut out first and
 * then filled with light, so that the darker box and lid don't show through it.
 */
export type EmptyDrawing = readonly (readonly [tone: Tone, outline: string, turn?: string])[];

/** All of them stand on one ground shadow, at the bottom of 160 × 120. */
export const emptyDrawings: Record<string, EmptyDrawing> = {
  search: [
    ['light', box(42, 12, 62, 94, 8)],
    ['line', 'M56 32h34M56 46h34M56 60h18'],
    ['cut', circle(100, 74, 28)],
    ['full', circle(100, 74, 24) + 'M116 97l7-7 15 15a5 5 0 0 1-7 7z'],
    ['cut', circle(100, 74, 17)],
    ['line', 'M94 68l12 12M106 68l-12 12'],
  ],
  box: [
    ['full', 'M80 46l38 13-38 13-38-13z'],
    ['light', 'M42 59l38 13v36L44 95.5a3 3 0 0 1-2-2.8z'],
    ['middle', 'M118 59L80 72v36l36-12.5a3 3 0 0 0 2-2.8z'],
    ['middle', 'M42 59l38 13-11 14-38-13z'],
    ['light', 'M118 59L80 72l11 14 38-13z'],
    ['line', 'M80 36V22M60 39l-6-11M100 39l6-11'],
  ],
  list: [
    ['middle', box(46, 18, 68, 90, 9)],
    ['cut', box(54, 26, 52, 74, 4)],
    ['full', box(64, 11, 32, 16, 6) + circle(66, 46, 4) + circle(66, 63, 4) + circle(66, 80, 4)],
    ['line', 'M77 46h18M77 63h18M77 80h10'],
  ],
  people: [
    ['light', circle(42, 58, 12) + 'M20 108v-9a22 22 0 0 1 44 0v9z'],
    ['light', circle(118, 58, 12) + 'M96 108v-9a22 22 0 0 1 44 0v9z'],
    ['cut', circle(80, 42, 21) + 'M47 108v-8a33 33 0 0 1 66 0v8z'],
    ['full', circle(80, 42, 16) + 'M52 108v-8a28 28 0 0 1 56 0v8z'],
  ],
  receipt: [
    ['light', 'M48 16a6 6 0 0 1 6-6h52a6 6 0 0 1 6 6v92l-8-7-8 7-8-7-8 7-8-7-8 7-8-7-8 7z'],
    ['full', box(58, 22, 44, 10, 3)],
    ['line', 'M60 46h40M60 58h40M60 70h26M88 86h12'],
  ],
  device: [
    ['middle', box(50, 10, 60, 98, 11)],
    ['cut', box(58, 18, 44, 36, 5)],
    ['line', 'M67 31h26M67 42h14'],
    [
      'cut',
      circle(66, 70, 5) + circle(80, 70, 5) + circle(94, 70, 5) + circle(66, 88, 5) + circle(80, 88, 5),
    ],
    ['full', circle(94, 88, 5)],
  ],
  plug: [
    [
      'line',
      'M36 70h-6a10 10 0 0 0-10 10v18a10 10 0 0 1-10 10M124 70h6a10 10 0 0 1 10 10v18a10 10 0 0 0 10 10',
    ],
    ['full', box(60, 58, 18, 6, 2) + box(60, 76, 18, 6, 2)],
    ['middle', 'M36 62a12 12 0 0 1 12-12h16v40H48a12 12 0 0 1-12-12z'],
    ['middle', 'M92 50h20a12 12 0 0 1 12 12v16a12 12 0 0 1-12 12H92z'],
    ['cut', box(92, 58, 12, 6, 1) + box(92, 76, 12, 6, 1)],
    ['full', 'M87 14l-14 17h9l-3 13 14-17h-9z'],
  ],
  media: [
    ['middle', box(30, 18, 100, 88, 9)],
    ['cut', box(39, 27, 82, 70, 4)],
    ['light', 'M39 86l24-26 20 20 12-12 26 24v1a4 4 0 0 1-4 4H43a4 4 0 0 1-4-4z'],
    ['full', circle(98, 46, 8)],
  ],
  table: [
    ['full', 'M33 62h8l-4 46h-7zM127 62h-8l4 46h7zM76 74h8v36h-8z'],
    ['middle', 'M24 50v6a56 22 0 0 0 112 0v-6z'],
    ['light', 'M24 50a56 22 0 0 1 112 0 56 22 0 0 1-112 0z'],
    ['cut', 'M42 47a17 7 0 0 1 34 0 17 7 0 0 1-34 0zM84 54a17 7 0 0 1 34 0 17 7 0 0 1-34 0z'],
  ],
  cloud: [
    ['light', 'M46 92a24 24 0 0 1-2-48 38 38 0 0 1 73-4 26 26 0 0 1-3 52z'],
    ['full', circle(80, 66, 20)],
    ['cut', 'M76.5 54h7l-1.5 15h-4z' + circle(80, 76, 3.5)],
  ],
  gift: [
    ['middle', 'M46 60h68v42a6 6 0 0 1-6 6H52a6 6 0 0 1-6-6z'],
    ['full', box(39, 44, 82, 18, 5)],
    ['cut', 'M73 44h14v64H73z'],
    ['light', 'M73 44h14v64H73z'],
    ['full', 'M80 42C60 42 50 34 54 24s22-6 26 18c4-24 22-28 26-18s-6 18-26 18z'],
    ['cut', 'M72 35c-8-1-12-4-11-7s8-2 11 7zM88 35c8-1 12-4 11-7s-8-2-11 7z'],
  ],
};

/** For every other kind: two payment cards. */
export const cardsDrawing: EmptyDrawing = [
  ['middle', box(30, 28, 88, 56, 8), 'rotate(-12 74 56)'],
  ['cut', box(40, 44, 96, 64, 11)],
  ['full', box(44, 48, 88, 56, 8)],
  ['cut', 'M44 60h88v9H44z'],
  ['light', box(54, 82, 22, 10, 3)],
];
