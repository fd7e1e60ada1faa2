import { OklchColor, formatOklch, isOnScreen } from '../oklch-color';

/** Lightness and chroma from nearly white to nearly black; a hue that cannot be that strong gives what it can. */
const SHADES = [
  [0.975, 0.018],
  [0.94, 0.04],
  [0.895, 0.075],
  [0.84, 0.11],
  [0.77, 0.145],
  [0.69, 0.17],
  [0.61, 0.185],
  [0.53, 0.185],
  [0.45, 0.155],
  [0.36, 0.115],
  [0.27, 0.07],
] as const;

/** Grounds and inks: greys with a breath of colour. */
const GREYS = [
  { c: 0.009, h: 80 },
  { c: 0.013, h: 55 },
  { c: 0.02, h: 245 },
  { c: 0, h: 0 },
];
const GREY_SHADES = [0.99, 0.966, 0.915, 0.85, 0.76, 0.66, 0.55, 0.45, 0.36, 0.27, 0.19];

/** Families of colours around the wheel, and four greys; each from light to dark. */
export const PICKER_HUE_PALETTE: readonly string[][] = [
  ...Array.from({ length: 18 }, (_, at) => vividShades((at * 20 + 12) % 360)),
  ...GREYS.map((grey) => GREY_SHADES.map((l) => formatOklch({ l, ...grey }))),
];

export const PICKER_NEUTRALS: readonly string[] = ['oklch(100% 0 0)', 'oklch(0% 0 0)'];

function vividShades(h: number): string[] {
  return SHADES.map(([l, c]) => formatOklch({ l, c: Math.min(c, strongestChroma({ l, c: 0, h })), h }));
}

function strongestChroma(color: OklchColor): number {
  let [low, high] = [0, 0.37];
  for (let step = 0; step < 10; step++) {
    const c = (low + high) / 2;
    if (isOnScreen({ ...color, c })) low = c;
    else high = c;
  }
  return low;
}
