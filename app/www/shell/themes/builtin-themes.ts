/** The themes that every device has, in the order in which they are offered. */
export const BUILTIN_THEMES = [
  { labelKey: 'THEME.MV', value: 'mv', type: 'light' },
  { labelKey: 'MORLENT 2', value: 'solva', type: 'light' },
  { labelKey: 'Dark', value: 'dark', type: 'dark' },
  { labelKey: 'Lofi', value: 'lofi', type: 'light' },
  { labelKey: 'Black', value: 'black', type: 'dark' },
] as const;

export const DEFAULT_THEME = BUILTIN_THEMES[0].value;
