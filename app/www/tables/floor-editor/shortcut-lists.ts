/** One way to do it: keys, and what a hand does meanwhile, all at once. */
type Combination = readonly string[];

export interface Shortcut {
  /** What it is called: SHORTCUTS.X, and X_NOTE where there is more to say. */
  name: string;
  hasNote?: boolean;
  combos: readonly Combination[];
}

const ARROW_KEYS_LABEL = '← ↑ → ↓';
/** What fingers do; the rest is done with a mouse. */
const touchGestures = ['G_TWO_FINGER_DRAG', 'G_PINCH', 'G_LONG_PRESS'];

export const isGesture = (part: string): boolean => part.startsWith('G_');
export const isTouch = (part: string): boolean => touchGestures.includes(part);
/** Signs that are hard to read as small as letters. */
export const isSymbol = (part: string): boolean => part === '⌘' || part === ARROW_KEYS_LABEL;

/** The key that goes with others on this computer. */
export const modKey = (platform = navigator.platform || navigator.userAgent): string =>
  /Mac|iPhone|iPad/.test(platform) ? '⌘' : 'Ctrl';

export const keyboardShortcuts = (mod: string): readonly Shortcut[] => [
  { name: 'UNDO', combos: [[mod, 'Z']] },
  {
    name: 'REDO',
    combos: [
      [mod, 'Shift', 'Z'],
      [mod, 'Y'],
    ],
  },
  { name: 'DUPLICATE', hasNote: true, combos: [[mod, 'D']] },
  { name: 'SELECT_ALL', combos: [[mod, 'A']] },
  { name: 'DELETE', hasNote: true, combos: [['Delete'], ['Backspace']] },
  { name: 'NUDGE', hasNote: true, combos: [[ARROW_KEYS_LABEL]] },
  { name: 'NUDGE_FAST', hasNote: true, combos: [['Shift', ARROW_KEYS_LABEL]] },
  { name: 'ESCAPE', hasNote: true, combos: [['Esc']] },
  { name: 'HELP', combos: [['?']] },
];

export const pointerShortcuts = (mod: string): readonly Shortcut[] => [
  { name: 'ADD_TO_SELECTION', combos: [[mod, 'G_CLICK'], ['Shift', 'G_CLICK'], ['G_LONG_PRESS']] },
  { name: 'MARQUEE', hasNote: true, combos: [['G_DRAG_EMPTY']] },
  { name: 'MOVE_SELECTION', combos: [['G_DRAG_SELECTED']] },
  {
    name: 'PAN',
    hasNote: true,
    combos: [['KEY_SPACE', 'G_DRAG'], [mod, 'G_DRAG_EMPTY'], ['G_TWO_FINGER_DRAG']],
  },
  { name: 'ROTATE_FREE', hasNote: true, combos: [['Shift', 'G_DRAG_HANDLE']] },
  { name: 'ZOOM', combos: [['G_WHEEL'], ['G_PINCH']] },
];
