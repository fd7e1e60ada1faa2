/** What a colour is judged by: it and the text on it, or the text and its ground. `color` gives a key's value. */
export function samplePair(key: string, color: (key: string) => string): { bg: string; fg: string } {
  if (!key) return { bg: 'oklch(50% 0 0)', fg: 'oklch(100% 0 0)' };
  if (key === 'base-content') return { bg: color('base-100'), fg: color(key) };
  if (key.startsWith('base-')) return { bg: color(key), fg: color('base-content') };
  if (key === 'logo-plate') return { bg: color(key), fg: 'oklch(30% 0.05 260)' };
  const ground = key.replace(/-content$/, '');
  return { bg: color(ground), fg: color(`${ground}-content`) };
}
