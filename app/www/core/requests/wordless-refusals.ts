const MOST = 3;
/** A restarting server is back by then. */
const MEANS_NONE_MS = 30_000;
/** Who has not asked for so long begins anew: what was refused before says nothing about now. Menus are asked for once a minute. */
const FORGOTTEN_MS = 90_000;

interface Row {
  count: number;
  since: number;
  last: number;
}

/**
 * Some servers refuse without a word when there is nothing to read, and every server does while it restarts. A reading that is
 * refused several times in a row, each time after another one got a yes, finds nothing.
 */
export class WordlessRefusals {
  private readonly rows = new Map<string, Row>();
  private lastYes = -Infinity;

  heardYes(reading: string): void {
    this.rows.delete(reading);
    this.lastYes = performance.now();
  }

  /** Notes one more refusal, and says whether it means that there is none. */
  meansNone(reading: string): boolean {
    const now = performance.now();
    for (const [known, { last }] of this.rows) if (now - last > FORGOTTEN_MS) this.rows.delete(known);
    const before = this.rows.get(reading);
    const goesOn = !!before && this.lastYes > before.last;
    const { count, since } = goesOn ? before : { count: 0, since: now };
    this.rows.set(reading, { count: count + 1, since, last: now });
    return count + 1 >= MOST && now - since >= MEANS_NONE_MS;
  }
}
