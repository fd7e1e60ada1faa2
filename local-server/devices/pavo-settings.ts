import type { Fields } from '../records.ts';

/** Adds a terminal to the business's settings, or takes it out; without any, Pavo is off. */
export function pavoSettings(now: Fields, terminal: Fields & { sicil_no: string }, isOn: boolean): Fields {
  const others = ((now['pavo_terminals'] ?? []) as Fields[]).filter(
    ({ sicil_no }) => sicil_no !== terminal.sicil_no,
  );
  const pavo_terminals = isOn ? [...others, terminal] : others;
  return { pavo: pavo_terminals.length > 0, pavo_terminals };
}
