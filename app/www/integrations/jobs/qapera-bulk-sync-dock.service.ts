/*
 * Starts a bulk job for products, keeps its state in a device record and follows it by asking the
 * server for news. A start goes from a fresh record through the posted request to the job id, and
 * only with that id can the job be followed. Each piece of news is merged into the record, from
 * which the signals for the card are computed. Starting, resuming and leaving share one abort
 * controller, so that at most one follower is current.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { TextParams, Translations } from '../../core/languages/translations';
import { MenuService } from '../../core/menus/menu.service';
import { textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { LONG_WAIT_MS, NoAnswer, ServerCalls, silently } from '../../core/requests/server-calls';
import { ServerFailure } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { DeviceRecord } from '../../core/storage/device-record';
import { Toasts } from '../../core/toasts/toasts';
import { QaperaSync, applyJob, newSync, wordsOf } from './qapera-sync';
import { ServerJob, followJob, isOver, readJob } from './server-job';

/** Sends many products to Qapera at once. The device remembers the job, and follows it again after a reload. */
@Injectable({ providedIn: 'root' })
export class QaperaBulkSyncDockService {
  private readonly calls = inject(ServerCalls);
  private readonly failures = inject(FailureToasts);
  private readonly menus = inject(MenuService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly kept = new DeviceRecord<QaperaSync>('qapera_bulk_sync_dock_state', 'sync');
  /**
   * Set from the moment a start is posted until its following ends or is left; while it is set,
   * resume does nothing.
   */
  private following: AbortController | null = null;

  /**
   * Lives in memory beside the record, because closing the card clears the record and the ids in
   * it.
   */
  private readonly sent = signal<ReadonlySet<string>>(new Set());
  /** The products that Qapera has got from here, also when the card is closed: the menus know it once they are read again. */
  readonly sentIds = computed(() => new Set([...this.sent(), ...(this.state()?.syncedItemIds ?? [])]));

  /** Nothing while there is no card. */
  readonly state = computed(() => {
    const sync = this.kept.value();
    // A record of another restaurant is hidden, not deleted, so whoever signs in next sees no card
    // of it.
    return sync && sync.restId === this.storage.getRestId() ? sync : null;
  });
  readonly isActive = computed(() => ['starting', 'running'].includes(this.state()?.status ?? ''));

  /** After a reload the job may still go on. */
  resume(): void {
    const sync = this.state();
    if (!sync || this.following) return;
    // Without an id there is nothing to ask the server about. A record left at "starting" would
    // also keep isActive true and block every new start, so it is dropped.
    if (!sync.jobId) this.kept.keep(null);
    else if (this.isActive()) void this.follow(sync.jobId);
  }

  /** The server goes on alone. */
  leave(): void {
    this.following?.abort();
    this.following = null;
  }

  async start(itemIds: readonly unknown[]): Promise<void> {
    // Duplicates are removed after the ids have become text, so a padded copy of an id counts
    // once. Empty ids fall out last.
    const item_ids = [...new Set(itemIds.map(textOf))].filter(Boolean);
    if (this.isActive()) return this.toasts.info(this.say('ALREADY_RUNNING'));
    if (!item_ids.length) return this.toasts.info(this.say('NO_PENDING'));
    this.leave();
    // Set before the request, so that a resume during the wait does not take the record without an
    // id for a leftover.
    this.following = new AbortController();
    const sync = newSync(this.storage.getRestId(), item_ids.length, this.say('STARTING'));
    this.kept.keep(sync);
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    const url = environment.qapera_sync_products_bulk_url;
    const job = await this.calls
      .post(url, { item_ids }, readJob, options)
      .catch((error: ServerFailure) => error);
    if (job && !(job instanceof ServerFailure) && job.id) {
      // Builds on the current state rather than on the first record, so that a card opened or
      // folded during the wait stays as it is.
      this.kept.keep(applyJob(this.state() ?? sync, job, job.message || this.say('RUNNING')));
      // Whoever has signed in meanwhile has nothing to do with it.
      if (this.state()) await this.follow(job.id);
      return;
    }
    this.leave();
    if (job instanceof ServerFailure) this.failures.explain('QAPERA.BULK_SYNC_START_FAILED', job);
    const lastMessage =
      job instanceof NoAnswer ? this.say('START_UNSURE') : job?.message || this.say('START_FAILED');
    // Built on the first record, so the job id is '' and the next resume after a reload clears it.
    // The card opens to show the reason.
    this.kept.keep({ ...sync, status: 'failed', minimized: false, lastMessage });
  }

  toggleMinimized(): void {
    this.change({ minimized: !this.state()?.minimized });
  }

  /** What still goes on only gets out of the way. */
  close(): void {
    // Clearing the record of a running job would lose its id, and with it the way to follow it
    // after a reload.
    if (this.isActive()) return this.change({ minimized: true });
    this.leave();
    this.kept.keep(null);
  }

  noteSent(ids: readonly string[]): void {
    this.sent.update((sent) => new Set([...sent, ...ids]));
  }

  isItemProcessing(id: string): boolean {
    // The id is trimmed before it is compared, so a padded one still matches.
    return this.isActive() && this.state()?.currentItemId === id.trim();
  }

  /**
   * Settles only when the following ends, so whoever awaits a start waits for the whole job.
   */
  private async follow(jobId: string): Promise<void> {
    const { signal } = (this.following = new AbortController());
    const url = environment.qapera_sync_products_bulk_status_url;
    const ask = () => this.calls.get(url, { job_id: jobId }, readJob, silently);
    await followJob(ask, (news) => this.hear(news), signal);
    // A newer start or following may have put its own controller here meanwhile; that one must
    // stay.
    if (this.following?.signal === signal) this.following = null;
  }

  private hear(news: ServerJob | ServerFailure): void {
    const sync = this.state();
    // The record was cleared or belongs to somebody else, so the news has no card to go to.
    if (!sync) return;
    // The status stays as it was, since a broken line says nothing about the job; later news
    // overwrites the message.
    if (news instanceof NoAnswer) return this.change({ lastMessage: this.say('STATUS_FAILED') });
    if (news instanceof ServerFailure)
      return this.change({ status: 'failed', lastMessage: news.message || this.say('STATUS_FAILED') });
    const { own, key } = wordsOf(news);
    const name = this.menus.findMenuProductById(news.record['current_item_id'])?.name;
    const id = name || textOf(news.record['current_item_id']);
    // The server's own words win; the translated text is used when it sends none, with the
    // product's name, or its id if the menus do not know it.
    const now = applyJob(sync, news, own || this.say(key, { id }));
    this.kept.keep(now);
    // Noted with each piece of news and not just at the end, so ids that were sent before a
    // failure are remembered too.
    this.noteSent(now.syncedItemIds);
    if (!isOver(news)) return;
    // Any other way of being over, such as completed_with_errors, gives the warning.
    if (news.status === 'completed') this.toasts.success(this.say('DONE'));
    else if (news.status === 'failed') this.toasts.error(this.say('STOPPED'));
    else this.toasts.warning(this.say('PARTIAL'));
  }

  private change(change: Partial<QaperaSync>): void {
    const sync = this.state();
    if (sync) this.kept.keep({ ...sync, ...change });
  }

  private say(key: string, params?: TextParams): string {
    return this.translations.text(`QAPERA_SYNC_DOCK.SERVICE.${key}`, params);
  }
}
