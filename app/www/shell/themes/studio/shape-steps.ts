export const THEME_RADIUS_STEPS = ['0rem', '0.25rem', '0.5rem', '1rem', '2rem'];
export const THEME_SIZE_STEPS = ['0.1875rem', '0.21875rem', '0.25rem', '0.28125rem', '0.3125rem'];
export const THEME_BORDER_STEPS = ['0.5px', '1px', '1.5px', '2px'];

/** Where a slider stands; a value between the steps, from elsewhere, stands at `otherwise`. */
export function stepOf(steps: readonly string[], value: string, otherwise: number): number {
  const at = steps.indexOf(value);
  return at < 0 ? otherwise : at;
}

/** "0.25rem" as "4.0 px". */
export const inPixels = (size: string): string => `${(parseFloat(size) * 16).toFixed(1)} px`;
