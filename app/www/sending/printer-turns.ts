/** One ticket at one printer. */
export interface PrinterTurn {
  /** The dishes of this ticket that tickets before it have brought to the printer, once they are through. */
  readonly before: Promise<ReadonlySet<string>>;
  /** Says which dishes have come out. */
  end(printed: readonly string[]): void;
}

interface Running {
  printer: string;
  dishes: readonly string[];
  printed: Promise<readonly string[]>;
}

/**
 * What is coming out of the printers right now. A ticket waits at each printer for those before it that name one of its
 * dishes, or "cancelled" would come out before the dish; and for nothing else, since a printer that is off keeps a ticket for
 * seconds.
 */
export class PrinterTurns {
  private readonly running = new Set<Running>();

  begin(printer: string, dishes: readonly string[]): PrinterTurn {
    const before = this.with(dishes, printer).map(({ printed }) => printed);
    const { promise: printed, resolve } = Promise.withResolvers<readonly string[]>();
    const turn = { printer, dishes, printed };
    this.running.add(turn);
    return {
      before: Promise.all(before).then((all) => new Set(all.flat().filter((id) => dishes.includes(id)))),
      end: (ids) => {
        this.running.delete(turn);
        resolve(ids);
      },
    };
  }

  isAt(printer: string, dishes: readonly string[]): boolean {
    return this.with(dishes, printer).length > 0;
  }

  /** Ends when none of these dishes is at a printer any more. */
  async over(dishes: readonly string[]): Promise<void> {
    await Promise.all(this.with(dishes).map(({ printed }) => printed));
  }

  private with(dishes: readonly string[], printer?: string): Running[] {
    return [...this.running].filter(
      (turn) =>
        (printer === undefined || turn.printer === printer) && turn.dishes.some((id) => dishes.includes(id)),
    );
  }
}
