import { Injectable, computed, inject, signal } from '@angular/core';
import { FailureToasts } from '../core/requests/failure-toasts';
import { PagedList } from '../shell/lists/paged-list';
import { DayRange } from './day-range';
import { readByPages } from './read-by-pages';
import { Gider, GiderPage } from './report-records';
import { ReportsService } from './reports.service';

type Figures = Pick<GiderPage, 'total_fiyat' | 'total' | 'gun_sayisi'>;

/** The expenses of a range, with its figures. Belongs to the screen. */
@Injectable()
export class Expenses {
  private readonly reports = inject(ReportsService);
  private readonly failures = inject(FailureToasts);
  private range: DayRange | null = null;
  private readonly figures = signal<Figures>({ total_fiyat: 0, total: 0, gun_sayisi: 0 });
  /** Added here since the last load: they stand on top, whatever days are shown. */
  private readonly added = signal<readonly Gider[]>([]);

  readonly list = new PagedList<DayRange, Gider>(
    readByPages(async (range, number, limit) => {
      const page = await this.reports.fetchGiders(range, number, limit);
      if (number === 1 && range === this.range) this.figures.set(page);
      return { rows: page.items, hasMore: page.has_more };
    }),
    ({ _id }) => _id,
  );
  readonly rows = computed(() => {
    const ids = new Set(this.added().map(({ _id }) => _id));
    return [...this.added(), ...this.list.rows().filter(({ _id }) => !ids.has(_id))];
  });
  readonly stats = computed(() => {
    const { total_fiyat: total, total: count, gun_sayisi } = this.figures();
    const days = gun_sayisi || 1;
    return { total, count, days, daily: total / days };
  });

  load(range: DayRange): Promise<void> {
    this.range = range;
    this.added.set([]);
    return this.list.ask(range);
  }

  /** The day of a new expense may not be among those shown: the server knows the figures. */
  add(gider: Gider): Promise<void> {
    this.added.update((added) => [gider, ...added]);
    return this.count();
  }

  /** The person is told when the expense is still there. */
  async delete(gider: Gider): Promise<void> {
    try {
      await this.reports.deleteGider(gider);
      this.added.update((added) => added.filter(({ _id }) => _id !== gider._id));
    } catch (error) {
      this.failures.tell(error);
    }
    // The server's pages have moved up by one.
    await this.list.again();
  }

  private async count(): Promise<void> {
    const { range } = this;
    if (!range) return;
    const page = await this.reports.fetchGiders(range, 1, 1).catch(() => null); // The person has read why.
    if (page && range === this.range) this.figures.set(page);
  }
}
