import type { DutyShelf } from '../core/duties/duty-shelf';
import { serverNow } from '../core/session/server-clock';
import type { KitchenTicket } from './kitchen-ticket';

/** Whoever writes on a line for longer has its kitchen told in between. */
const LONGEST_MS = 10_000;

/** What is written on a line one word after the other makes one ticket. */
export class GatheredNotes {
  private openLine = '';

  constructor(
    private readonly tickets: DutyShelf<KitchenTicket>,
    private readonly print: (id: string) => void,
  ) {}

  /** Somebody has the window of a line open. '' closes it. */
  open(lineId: string): void {
    const before = this.openLine;
    this.openLine = lineId;
    if (before && before !== lineId) this.printAll(before);
  }

  /** The newest note says all that was written on the line before. */
  add(note: KitchenTicket): void {
    const lineId = lineOf(note);
    const before = this.on(lineId, 'gathering').filter(({ id }) => id !== note.id);
    const began = Math.min(serverNow(), ...before.map(({ left }) => left));
    for (const { id } of before) this.tickets.end(id);
    this.tickets.change(note.id, { left: began });
    if (lineId !== this.openLine) this.printAll(lineId);
    const left = Math.max(0, began + LONGEST_MS - serverNow());
    setTimeout(() => this.printAll(lineId, { isLate: true }), left);
  }

  /** One that the server has not answered yet will say more, but it may also refuse it. */
  private printAll(lineId: string, { isLate = false } = {}): void {
    if (isLate || !this.on(lineId, 'asked').length)
      for (const { id } of this.on(lineId, 'gathering')) this.print(id);
  }

  private on(lineId: string, stage: KitchenTicket['stage']): KitchenTicket[] {
    return this.tickets
      .own()
      .filter((ticket) => ticket.word === 'note' && ticket.stage === stage && lineOf(ticket) === lineId);
  }
}

const lineOf = ({ items }: KitchenTicket): string => items[0].unique_id;
