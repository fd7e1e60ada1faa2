import { OklchColor, formatOklch } from '../oklch-color';

export type Channel = keyof OklchColor;

export interface PickerSlider {
  channel: Channel;
  labelKey: string;
  max: number;
  step: number;
  value: number;
  /** The value as the tip above the thumb shows it. */
  tip: string;
  /** The thumb's way along the track, from 0 to 1. */
  share: number;
  /** What moving this slider alone would give. */
  track: string;
}

const MAX_CHROMA = 0.37;

export function pickerSliders(color: OklchColor): PickerSlider[] {
  const slider = (
    channel: Channel,
    labelKey: string,
    max: number,
    stops: number,
    step: number,
    tip: string,
  ) => {
    const colors = Array.from({ length: stops }, (_, at) =>
      formatOklch({ ...color, [channel]: (max * at) / (stops - 1) }),
    );
    return {
      channel,
      labelKey,
      max,
      step,
      value: color[channel],
      tip,
      share: Math.min(1, Math.max(0, color[channel] / max)),
      track: `linear-gradient(to right, ${colors.join(', ')})`,
    };
  };
  return [
    slider('l', 'THEME_EDITOR.LIGHTNESS', 1, 9, 0.001, color.l.toFixed(3)),
    slider('c', 'THEME_EDITOR.CHROMA', MAX_CHROMA, 9, 0.001, color.c.toFixed(3)),
    slider('h', 'THEME_EDITOR.HUE', 360, 13, 0.1, `${color.h.toFixed(1)}°`),
  ];
}
