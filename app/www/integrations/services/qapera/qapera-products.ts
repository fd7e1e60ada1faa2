/*
 * Turns the menus into a flat list of products, each marked as sent or not, and sends them to
 * Qapera singly or all together. A product counts as sent when its menu entry says so or when the
 * dock has noted it, so a success shows without fetching the menus again. Single sends are tracked
 * here; sending all is a job of the dock, and `isSending` looks at both.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../../../core/languages/translations';
import { Menu } from '../../../core/menus/menu';
import { MenuService } from '../../../core/menus/menu.service';
import { numberOf, textOf } from '../../../core/records/server-record';
import { toggled } from '../../../core/records/changed-copies';
import { environment } from '../../../core/requests/environment';
import { FailureToasts } from '../../../core/requests/failure-toasts';
import { LONG_WAIT_MS, ServerCalls } from '../../../core/requests/server-calls';
import { Toasts } from '../../../core/toasts/toasts';
import { QaperaBulkSyncDockService } from '../../jobs/qapera-bulk-sync-dock.service';

export interface QaperaProductRow {
  readonly id: string;
  readonly name: string;
  readonly menuName: string;
  readonly categoryName: string;
  readonly price: number | null;
  /** Qapera has it. */
  readonly isSent: boolean;
}

/** What the business sells, and which of it Qapera has: from the menus, and from what was sent since they were read. */
@Injectable()
export class QaperaProducts {
  private readonly calls = inject(ServerCalls);
  private readonly dock = inject(QaperaBulkSyncDockService);
  private readonly failures = inject(FailureToasts);
  private readonly menus = inject(MenuService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /** On their way, one by one. */
  private readonly sending = signal<ReadonlySet<string>>(new Set());

  /**
   * A business whose menus are known to be empty is not loading; one with menus on hand never is,
   * even during a refresh.
   */
  readonly isLoading = computed(() => !this.menus.menus().length && this.menus.state() !== 'known');
  readonly rows = computed(() => {
    const sent = this.dock.sentIds();
    return rowsOf(this.menus.menus()).map((row) => ({ ...row, isSent: row.isSent || sent.has(row.id) }));
  });
  readonly pending = computed(() => this.rows().filter(({ isSent }) => !isSent));

  /** Only the server's menus tell what was sent before. The person reads why they don't come. */
  load(): void {
    // The fetch is silent only when there are menus to show already. The catch just keeps the
    // promise from being left rejected.
    this.menus.fetchMenus({ silent: this.menus.menus().length > 0 }).catch(() => undefined);
  }

  isSending({ id }: QaperaProductRow): boolean {
    return this.sending().has(id) || this.dock.isItemProcessing(id);
  }

  async send(row: QaperaProductRow): Promise<void> {
    const { id } = row;
    // A product without an id can't be named to the server. The other two checks keep a sent
    // product, or one on its way, from being posted again.
    if (!id || row.isSent || this.isSending(row)) return;
    // `toggled` adds the id here and takes it out at the end. This relies on the check above: an
    // id already in the set would be removed instead.
    this.sending.update((ids) => toggled(ids, id));
    const body = { item_id: id, is_ilave: false, is_eslestirilmis: false };
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    try {
      await this.calls.post(environment.qapera_sync_product_url, body, () => undefined, options);
      // Feeds the `sentIds` that `rows` reads, so the product leaves `pending` at once.
      this.dock.noteSent([id]);
      this.toasts.success(this.translations.text('QAPERA.SYNC_SUCCESS'));
    } catch (error) {
      this.failures.explain('QAPERA.SYNC_ERROR', error);
    }
    // Reached after a failure too, as the catch throws nothing on, so the product can be sent
    // again.
    this.sending.update((ids) => toggled(ids, id));
  }

  /**
   * Takes everything that is pending, not just the rows drawn so far.
   */
  sendAll(): void {
    void this.dock.start(this.pending().map(({ id }) => id));
  }
}

/**
 * Gives one row per place in the menus: a product listed in two categories comes twice, with the
 * same id. Any `qapera_id` that isn't empty counts as sent.
 */
function rowsOf(menus: readonly Menu[]): QaperaProductRow[] {
  return menus.flatMap((menu) =>
    menu.sub_categories.flatMap((category) =>
      category.products.map((product) => ({
        id: textOf(product._id),
        name: textOf(product.name) || '-',
        menuName: menu.name || '-',
        categoryName: category.name || '-',
        price: numberOf(product['price']),
        isSent: !!textOf(product['qapera_id']),
      })),
    ),
  );
}
