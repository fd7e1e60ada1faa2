import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { OnlineOrder, OnlineOrderStatus } from '../../checks/platforms/online-order';
import { withEntry } from '../../core/records/changed-copies';
import { listOf, recordOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RepeatedTask } from '../../core/time/repeated-task';
import { Chime } from '../arrivals/chime';
import { GuestRequests } from '../store/guest-requests';
import { OnlineOrdersService } from '../store/online-orders.service';
import { staffNameOf } from '../store/staff-name';
import { InboxDoor } from './inbox-door';
import { FeedItem, isGuestRequest, readFeedItem } from './feed-item';
import { withPage } from './inbox-list';

const PAGE = 40;
const OLDER_PAGE = 100;
/** So far back somebody may look for one entry. */
const OLDEST = 500;
const PERIOD_MS = 60_000;
/** Orders and requests change in bursts. */
const PAUSE_MS = 800;
const ARRIVAL_PAUSE_MS = 300;

/** Everything that has reached the business lately, the newest first, with a read state that all its tills share. */
@Injectable({ providedIn: 'root' })
export class NotificationFeed implements SessionStore {
  private readonly chime = inject(Chime);
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly requests = inject(GuestRequests);
  private readonly orders = inject(OnlineOrdersService);

  private readonly listed = signal<readonly FeedItem[]>([]);
  private readonly isMoreThere = signal(false);
  private readonly questions = signal(0);
  /** Read here or on another till, which the server's list may not say yet. */
  private readonly read = signal<ReadonlySet<string>>(new Set());
  private readonly handled = signal<ReadonlyMap<string, { by: string; at: string }>>(new Map());
  private readonly heard = new Set<string>();
  private readonly period = new RepeatedTask(PERIOD_MS, () => this.reload());
  private soon?: ReturnType<typeof setTimeout>;
  private session = 0;

  readonly items = this.listed.asReadonly();
  readonly hasMore = this.isMoreThere.asReadonly();
  readonly isLoading = computed(() => this.questions() > 0);
  readonly unreadCount = computed(() => this.listed().filter((item) => this.isUnread(item)).length);
  /** Who has dealt with a guest's request on this till. */
  readonly handledHere = this.handled.asReadonly();

  constructor() {
    const door = inject(InboxDoor);
    const isPending = ({ status }: OnlineOrder) => status === OnlineOrderStatus.pending;
    door.follow(
      computed(() => ({
        unread: this.unreadCount(),
        pending: this.orders.orders().filter(isPending).length,
      })),
    );
    effect(() => {
      if (door.isOpen()) untracked(() => this.reloadSoon(0));
    });
    effect(() => {
      this.orders.orders();
      this.requests.requests();
      untracked(() => this.reloadSoon());
    });
  }

  sessionStarted(): void {
    this.period.start();
    this.reloadSoon();
  }

  connected(): void {
    this.reloadSoon();
  }

  sessionEnded(): void {
    this.period.stop();
    clearTimeout(this.soon);
    this.session++;
    this.heard.clear();
    this.read.set(new Set());
    this.handled.set(new Map());
    this.listed.set([]);
    this.isMoreThere.set(false);
  }

  /** As many as are shown, so that nobody's place in the list is lost. */
  reload(): Promise<void> {
    return this.fetch(0, Math.max(PAGE, this.listed().length));
  }

  loadMore(): Promise<void> {
    return this.fetch(this.listed().length, PAGE);
  }

  /** Also one that is older than those listed. Null when it is not there, or nobody answers. */
  async find(id: string): Promise<FeedItem | null> {
    const isIt = (item: FeedItem) => item.id === id;
    if (!this.listed().some(isIt)) await this.reload();
    let found = this.listed().find(isIt);
    for (let skip = this.listed().length, hasMore = this.hasMore(); !found && hasMore; skip += OLDER_PAGE) {
      const page = await this.ask(skip, OLDER_PAGE).catch(() => null);
      found = page?.items.find(isIt);
      hasMore = !!page?.hasMore && skip < OLDEST;
    }
    return found ?? null;
  }

  isUnread({ id, isRead }: FeedItem): boolean {
    return !isRead && !this.read().has(id);
  }

  isOrderUnread({ notificationId, isRead }: OnlineOrder): boolean {
    const item = this.listed().find(({ id }) => id === notificationId);
    return item ? this.isUnread(item) : !isRead && !this.read().has(notificationId);
  }

  /** Somebody here has seen them, and with that has dealt with what guests asked for. */
  async markRead(items: readonly FeedItem[]): Promise<void> {
    const unread = items.filter((item) => this.isUnread(item));
    const others = unread.filter((item) => !isGuestRequest(item)).map(({ id }) => id);
    if (others.length) this.markLocal(others);
    const asked = unread.filter(isGuestRequest);
    await Promise.all([...asked.map((item) => this.markHandled(item)), this.tellRead(others)]);
  }

  /** Until the server has said yes, no other till knows of it, and the guest may still wait. */
  private async markHandled(item: FeedItem): Promise<void> {
    const entry = { by: staffNameOf(this.storage), at: new Date().toISOString() };
    const { session } = this;
    if (!(await this.requests.markRead(item)) || session !== this.session) return;
    this.handled.update((all) => withEntry(all, item.id, entry));
    this.markLocal([item.id]);
  }

  async markOrderRead({ notificationId }: OnlineOrder): Promise<void> {
    if (this.read().has(notificationId)) return;
    this.markLocal([notificationId]);
    await this.tellRead([notificationId]);
  }

  /** Read on another till, or about to be. */
  markLocal(ids: readonly string[]): void {
    this.read.update((all) => new Set([...all, ...ids]));
    this.reloadSoon();
  }

  /** A guest has ordered from the table, or a waiter with the waiter app. */
  orderArrived(id: string): void {
    if (!id || !this.heard.has(id)) void this.chime.ring().catch(() => undefined); // The list shows it.
    this.heard.add(id);
    this.reloadSoon(ARRIVAL_PAUSE_MS);
  }

  private reloadSoon(pauseMs = PAUSE_MS): void {
    clearTimeout(this.soon);
    this.soon = setTimeout(() => void this.reload(), pauseMs);
  }

  private async tellRead(notification_ids: readonly string[]): Promise<void> {
    if (!notification_ids.length) return;
    const body = {
      notification_ids,
      rest_id: this.calls.restId(),
      user_name: staffNameOf(this.storage) || null,
    };
    await this.calls
      .post(environment.online_orders_read_url, body, () => undefined, silently)
      .catch(() => undefined); // It stays read here.
  }

  private async fetch(skip: number, limit: number): Promise<void> {
    if (!this.storage.getRest()?._id) return;
    const { session } = this;
    this.questions.update((count) => count + 1);
    try {
      const page = await this.ask(skip, limit);
      if (session !== this.session) return;
      const isLast = skip > 0 || this.listed().length <= limit;
      this.listed.update((listed) => withPage(listed, page.items, skip, limit));
      if (isLast) this.isMoreThere.set(page.hasMore);
    } catch {
      // The next reading may fare better.
    } finally {
      this.questions.update((count) => count - 1);
    }
  }

  private ask(skip: number, limit: number) {
    const query = { rest_id: this.calls.restId(), skip: String(skip), limit: String(limit) };
    return this.calls.get(environment.online_notifications_url, query, readPage, silently);
  }
}

function readPage(data: unknown) {
  const page = recordOf(data);
  const items = listOf(page?.['items'])
    .map(readFeedItem)
    .filter((item) => item !== null);
  return { items, hasMore: page?.['has_more'] === true };
}
