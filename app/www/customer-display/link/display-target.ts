import { recordOf, textOf } from '../../core/records/server-record';

/** Where the guest looks: a screen on this device, or a display that is paired with it. */
export type CustomerDisplayTarget =
  /** Without an id: the first screen that does not show the till itself. */
  { kind: 'wired'; id?: number; name?: string } | { kind: 'wireless'; id: string; name: string };

/** What was chosen on this device, for this device alone. */
export interface CustomerDisplayPrefs {
  /** Null: nobody has chosen yet. */
  enabled: boolean | null;
  target: CustomerDisplayTarget | null;
}

/** A screen that can face the guest. */
export interface CustomerDisplayScreen {
  id: number;
  name: string;
  width: number;
  height: number;
  /** It shows the till itself. */
  primary?: boolean;
  /** Where a browser has to place a window on it. */
  box?: { left: number; top: number; width: number; height: number };
}

/**
 * Of the screens that do not show the till, the one that is meant. A screen that is plugged in anew may come back under
 * another number, but under its name.
 */
export function screenOf(
  target: CustomerDisplayTarget,
  screens: readonly CustomerDisplayScreen[],
): CustomerDisplayScreen | undefined {
  if (target.kind !== 'wired') return undefined;
  if (target.id === undefined) return screens[0];
  return (
    screens.find(({ id }) => id === target.id) ?? screens.find(({ name }) => !!name && name === target.name)
  );
}

export function readCustomerDisplayPrefs(stored: unknown): CustomerDisplayPrefs {
  const record = recordOf(stored);
  const enabled = record?.['enabled'];
  return { enabled: typeof enabled === 'boolean' ? enabled : null, target: readTarget(record?.['target']) };
}

function readTarget(value: unknown): CustomerDisplayTarget | null {
  const target = recordOf(value);
  const [id, name] = [target?.['id'], textOf(target?.['name'])];
  if (target?.['kind'] === 'wireless') return typeof id === 'string' ? { kind: 'wireless', id, name } : null;
  if (target?.['kind'] !== 'wired') return null;
  return { kind: 'wired', ...(typeof id === 'number' && { id }), ...(name && { name }) };
}
