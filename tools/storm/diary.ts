import type { Desk, Fields, Saloon } from '../../local-server/records.ts';

interface Entry {
  at: number;
  who: string;
  text: string;
}

const MOST_ENTRIES = 100_000;

/** What happened at the tills, on the network and at the server, in one row. */
export class Diary {
  private entries: Entry[] = [];

  note(who: string, text: string): void {
    this.entries.push({ at: Date.now(), who, text });
    if (this.entries.length > MOST_ENTRIES) this.entries.splice(0, MOST_ENTRIES / 2);
  }

  /** All that concerns one of the desks, or every one, with names in place of ids. Marked lines have no desk. */
  about(wanted: readonly string[], rooms: readonly Saloon[]): string {
    const names = new Map(rooms.flatMap((room) => [room, ...room.desks]).map(({ _id, name }) => [_id, name]));
    const isWanted = new RegExp(`(${wanted.map(escaped).join('|')})(?!\\w)`);
    return (
      this.entries
        .map(({ at, who, text }) => ({
          at,
          who,
          text: text.replace(/\b[0-9a-f]{24}\b/g, (id) => names.get(id) ?? id),
        }))
        .filter(({ text }) => text.startsWith(FOR_ALL) || isWanted.test(text))
        // Of a whole room one table is enough.
        .map(({ text, ...entry }) => ({
          ...entry,
          text: text.replace(/(?<=room [^:]+: ).*/, (desks) =>
            desks
              .split(', ')
              .filter((desk) => isWanted.test(desk))
              .join(', '),
          ),
        }))
        .map(({ at, who, text }) => `${new Date(at).toISOString().slice(11, 23)}  ${who.padEnd(15)} ${text}`)
        .join('\n')
    );
  }
}

/** Begins what matters at every table, such as a crash. */
export const FOR_ALL = '! ';

const escaped = (text: string): string => text.replace(/[.+*?^$()|[\]\\{}]/g, '\\$&');

const MOST_CHARACTERS = 900;
/** They say nothing about a table. */
const DULL =
  /^(rest|rest_id|saloon_id|room_id|user|lang|imageURL|menu|token|settings|printers|extras|utc_date)$/;

/** A request's content or its answer, as much of it as one needs to follow a table. */
export function inShort(content: unknown): string {
  const text = shortened(content);
  return text.length > MOST_CHARACTERS ? `${text.slice(0, MOST_CHARACTERS)}…` : text;
}

function shortened(content: unknown): string {
  if (Array.isArray(content)) return `[${content.map(shortened).join(', ')}]`;
  if (!content || typeof content !== 'object') return String(content);
  const record = content as Fields;
  if (Array.isArray(record['desks']))
    return `room ${record['name']}: ${(record['desks'] as Desk[]).map(inOneWord).join(', ')}`;
  if ('unique_id' in record) return lineInShort(record);
  if (record['name'] && 'status' in record && 'adisyon' in record) {
    const { adisyon, ...desk } = record as unknown as Desk;
    return `${inOneWord({ adisyon, ...desk } as Desk)} ${adisyon ? shortened(adisyon.items) : 'no check'}`;
  }
  const fields = Object.entries(record).filter(([name, value]) => !DULL.test(name) && !isEmpty(value));
  return `{${fields.map(([name, value]) => `${name}: ${shortened(value)}`).join(', ')}}`;
}

/** "Masa 1=held by Deniz/check 17/545" */
function inOneWord({ name, status, locked_by, adisyon }: Desk): string {
  const state = ['free', 'held', 'open', 'bill'][status] ?? status;
  const check = adisyon?.items?.length ? `/check ${adisyon.number}/${adisyon.total_price}` : '';
  return `${name}=${state}${locked_by ? ` by ${locked_by}` : ''}${check}`;
}

function lineInShort({ name, count, unique_id, is_paid, canceled }: Fields): string {
  return `${count}× ${name} #${String(unique_id).slice(-5)}${is_paid ? ' paid' : ''}${canceled ? ' cancelled' : ''}`;
}

const isEmpty = (value: unknown): boolean =>
  value === null ||
  value === undefined ||
  value === '' ||
  value === false ||
  (Array.isArray(value) && !value.length);
