/** Why a discount is given: in the words of the business, in the person's own, or both. */
export interface DiscountReason {
  preset: string;
  note: string;
}

const SEPARATOR = ' — ';

export const joinReason = ({ preset, note }: DiscountReason): string =>
  [preset.trim(), note.trim()].filter(Boolean).join(SEPARATOR);

export function splitReason(reason: string, presets: readonly string[]): DiscountReason {
  const preset = presets.find((one) => reason === one || reason.startsWith(one + SEPARATOR)) ?? '';
  return { preset, note: preset ? reason.slice(preset.length + SEPARATOR.length).trim() : reason };
}
