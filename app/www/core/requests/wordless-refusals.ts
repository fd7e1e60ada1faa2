/** A restarting server is back by then. */
const MEANS_NONE_MS = 30_000;
/** Whoever shuts down ends what is under way while it refuses the rest: only a yes that came since then says that it is up. */
const RECENT_MS = 20_000;
/** Who has not asked for so long begins anew: what was refused before says nothing about now. Menus are asked for once a minute. */
const FORGOTTEN_MS = 90_000;

/**
 * Some servers refuse without a word when there is nothing to read, and every server does while it restarts. A reading that
 * keeps being refused while others get a yes finds nothing.
 */
export class WordlessRefusals {
  /** By reading: since when it is refused, and when it was refused last. */
  private readonly refused = new Map<string, { since: number; last: number }>();
  private lastYes = -Infinity;

  heardYes(reading: string): void {
    this.refused.delete(reading);
    this.lastYes = performance.now();
  }

  /** Notes one more refusal, and says whether it means that there is none. */
  meansNone(reading: string): boolean {
    const now = performance.now();
    for (const [known, { last }] of this.refused) if (now - last > FORGOTTEN_MS) this.refused.delete(known);
    const { since } = this.refused.get(reading) ?? { since: now };
    this.refused.set(reading, { since, last: now });
    return now - since >= MEANS_NONE_MS && now - this.lastYes < RECENT_MS;
  }
}
