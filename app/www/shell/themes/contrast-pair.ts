import { OklchColor, contrastRatio, formatOklch, parseOklch } from './oklch-color';

export interface ContrastPair {
  bg: string;
  content: string;
}

/** A ground near the given colour with a text of the same hue that can be read on it. */
export function pickContrastPair(color: OklchColor, target = 4.5): ContrastPair {
  const { c, h } = color;
  let { l } = color;
  const light = formatOklch({ l: 0.985, c: Math.min(0.12 * c, 0.02), h });
  const dark = formatOklch({ l: 0.22, c: Math.min(0.35 * c, 0.06), h });
  for (let attempt = 0; attempt < 30; attempt++) {
    const bg = formatOklch({ l, c, h });
    const onLight = contrastRatio(bg, light);
    const onDark = contrastRatio(bg, dark);
    const isLight = onLight >= onDark;
    if (Math.max(onLight, onDark) >= target) return { bg, content: isLight ? light : dark };
    l = Math.min(0.97, Math.max(0.05, l + (isLight ? -0.03 : 0.03)));
  }
  return {
    bg: formatOklch({ l, c, h }),
    content: formatOklch({ l: l > 0.6 ? 0.15 : 0.99, c: 0, h: 0 }),
  };
}

/** The colour, or the next lighter or darker one that can be read as text on this ground and its tints. */
export function readableOn(ground: string, color: string): string {
  const text = parseOklch(color);
  if (!text || !parseOklch(ground)) return color;
  const step = contrastRatio(ground, '#000000') > contrastRatio(ground, '#ffffff') ? -0.02 : 0.02;
  // The tints lie a little nearer to the text than the ground itself.
  while (contrastRatio(ground, formatOklch(text)) < 5.5 && text.l > 0 && text.l < 1) text.l += step;
  return formatOklch({ ...text, l: Math.min(1, Math.max(0, text.l)) });
}
