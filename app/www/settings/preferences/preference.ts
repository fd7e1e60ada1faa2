import { RestSettings } from '../../core/session/session-records';
import { Setting } from '../../core/settings/setting';
import { Edit } from '../../shell/settings/settings-form';
import { RowChoice } from '../../shell/settings/choice-row.component';

/** The business as it is now, with its settings as the page shows them. */
export interface Business {
  settings: RestSettings;
  /** Addresses, joined by commas. */
  manager_email?: unknown;
}

interface Row {
  /** The keys of its texts. */
  title: string;
  text?: string;
  isShown?: (now: Business) => boolean;
  /** In sight, but without effect. */
  isIdle?: (now: Business) => boolean;
}

/** What a control shows of the stored settings, and what a new value makes of them. */
interface Control<V> {
  read: (settings: RestSettings) => V;
  write: (value: V) => Edit<RestSettings>;
}

export interface Switch extends Row, Control<boolean> {
  kind: 'switch';
  /** Stops something that a business can't do without. */
  warns?: boolean;
}

export interface ChoiceOfOne extends Row, Control<string> {
  /** `pictures` has all choices in sight, most with a drawing of what they do. */
  kind: 'choice' | 'pictures';
  drawing?: 'pattern' | 'room';
  choices: (now: Business, language: string) => readonly RowChoice<string>[];
}

export interface ChoiceOfSome extends Row {
  kind: 'several';
  boxes: readonly Switch[];
}

/** Typed as text; null for what can't be meant. */
export interface Typed extends Row {
  kind: 'number' | 'amount' | 'time';
  read: (settings: RestSettings) => string;
  write: (typed: string) => Edit<RestSettings> | null;
}

export interface Count extends Row, Control<number> {
  kind: 'count';
  least: number;
  most: number;
}

/** A line to be read. */
export interface Notice extends Row {
  kind: 'notice';
  isWarning?: boolean;
  facts?: (settings: RestSettings) => Record<string, string>;
}

/** Kept on this device alone. */
interface DeviceSwitch extends Row {
  kind: 'rotation';
}

export type Preference = Switch | ChoiceOfOne | ChoiceOfSome | Typed | Count | Notice | DeviceSwitch;

export interface PreferenceGroup {
  title: string;
  text?: string;
  isShown?: (now: Business) => boolean;
  rows: readonly Preference[];
}

type More<T> = Partial<Omit<T, 'read' | 'write'>>;

/** `name` is that of the group of texts which holds the row's title and description, with the dot behind it. */
export const titled = (name: string): Pick<Row, 'title' | 'text'> => ({
  title: `${name}TITLE`,
  text: `${name}DESC`,
});

export function onOff(setting: Setting<boolean>, name: string, more: More<Switch> = {}): Switch {
  return { kind: 'switch', ...titled(name), read: setting.of, write: changeTo(setting), ...more };
}

/** The choices in the order in which they are offered. */
export function oneOf<T extends string>(
  setting: Setting<T>,
  name: string,
  choices: readonly RowChoice<NoInfer<T>>[],
  more: More<ChoiceOfOne> = {},
): ChoiceOfOne {
  return {
    kind: 'choice',
    ...titled(name),
    choices: () => choices,
    read: setting.of,
    write: changeTo(setting),
    ...more,
  };
}

export const changeTo =
  ({ key }: Setting<unknown>) =>
  (value: unknown) =>
  () => ({ [key]: value });
