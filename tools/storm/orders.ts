import type { Desk } from '../../local-server/records.ts';
import { isOfCity } from './city.ts';

interface Ordered {
  desk: string;
  name: string;
  count: number;
  isGone: boolean;
}

/** All that was ordered, line by line: a check that is paid takes its lines along. */
export class Orders {
  private readonly lines = new Map<string, Ordered | null>();
  /** By the name of a desk: one to which its guests have moved, or from which they came. */
  private readonly moves = new Map<string, string>();

  /** `isNew` is false for what stood on the tables before. */
  note(desks: readonly Desk[], isNew = true): void {
    // The city looks after its own.
    for (const { name: desk, adisyon } of desks.filter((desk) => !desk['online_platform']))
      for (const { unique_id, name, count, is_paid, canceled } of adisyon?.items ?? []) {
        const known = this.lines.get(unique_id);
        if (known) {
          known.isGone ||= !!canceled;
          this.join(known.desk, desk);
        } else if (known === undefined) {
          // Half of a line that was paid has an id of its own.
          this.lines.set(unique_id, isNew && !is_paid ? { desk, name, count, isGone: !!canceled } : null);
        }
      }
  }

  /**
   * What the kitchen has made too much or not at all, in words. `isTold` knows what people were told about, and
   * `timesPrinted` how often a line may stand on tickets. A dish that waits for the money may be known to the kitchen only because somebody has
   * fired it: `served` are those tickets.
   */
  kitchenErrors(
    { tickets, served }: { tickets: readonly string[]; served: readonly string[] },
    isTold: (desk: string, dish: string) => boolean,
    timesPrinted: (lineId: string) => number,
  ): string[] {
    const made = this.dishesOn(tickets);
    const alsoKnown = this.dishesOn(served);
    const wanted = new Map<string, { least: number; most: number; desks: string[] } & Ordered>();
    for (const [id, line] of this.lines) {
      if (!line) continue;
      const key = this.keyOf(line.desk, line.name);
      const { least, most, desks } = wanted.get(key) ?? { least: 0, most: 0, desks: [] };
      wanted.set(key, {
        ...line,
        desks: [...desks, line.desk],
        least: least + (line.isGone ? 0 : line.count),
        most: most + line.count * timesPrinted(id),
      });
    }
    const found: string[] = [];
    for (const [key, { least, most, desks, desk, name }] of wanted) {
      const count = made.get(key) ?? 0;
      made.delete(key);
      const isMissing = count + (alsoKnown.get(key) ?? 0) < least;
      if ((isMissing || count > most) && !desks.some((one) => isTold(one, name)))
        found.push(
          `The kitchen has made ${count} × ${name} for ${desk}, where ${least === most ? least : `${least} to ${most}`} were wanted`,
        );
    }
    for (const [key, count] of made)
      found.push(`The kitchen has made ${count} × ${key}, which nobody ordered`);
    return found;
  }

  private dishesOn(tickets: readonly string[]): Map<string, number> {
    const dishes = new Map<string, number>();
    for (const ticket of tickets.filter((each) => !isOfCity(each))) {
      const desk = /Masa: (.*?) *│/.exec(ticket)?.[1] ?? '';
      for (const [, count, dish] of ticket.matchAll(/│([\d.,]+)x (.*?) *│/g)) {
        const key = this.keyOf(desk, dish);
        dishes.set(key, (dishes.get(key) ?? 0) + Number(count.replace(',', '.')));
      }
    }
    return dishes;
  }

  /** A ticket names the desk at which the guests sat when it was printed. */
  private join(one: string, other: string): void {
    const [from, to] = [this.homeOf(one), this.homeOf(other)];
    if (from !== to) this.moves.set(from, to);
  }

  private homeOf(desk: string): string {
    const to = this.moves.get(plain(desk));
    return to === undefined ? plain(desk) : this.homeOf(to);
  }

  /** As it begins on paper, where a row is short and knows no Turkish letters. */
  private keyOf(desk: string, dish: string): string {
    return `${plain(dish).slice(0, 12).trim()} for ${this.homeOf(desk)}`;
  }
}

const plain = (text: string): string =>
  text.normalize('NFD').replace(/\p{M}/gu, '').replaceAll('ı', 'i').toLowerCase();
