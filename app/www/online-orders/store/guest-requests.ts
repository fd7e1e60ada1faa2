import { Injectable, computed, inject } from '@angular/core';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { Translations } from '../../core/languages/translations';
import { haptic } from '../../core/native/haptic';
import { amountOf, listOf, recordOf, textOf } from '../../core/records/server-record';
import { readTime } from '../../core/records/server-time';
import { environment } from '../../core/requests/environment';
import { ServerCalls } from '../../core/requests/server-calls';
import { serverNow } from '../../core/session/server-clock';
import { SessionStore } from '../../core/session/session-stores';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Toasts } from '../../core/toasts/toasts';
import { showPaymentToast } from '../../shell/toasts/payment-toast';
import { GuestCalls } from '../../tables/desks/guest-calls';
import { Chime } from '../arrivals/chime';
import { OrderActions } from '../order-actions';
import { GuestRequest, joined, paymentTexts, placeOf, readGuestRequest } from './guest-request';
import { OpenItems } from './open-items';
import { staffNameOf } from './staff-name';

const POLL_MS = 60_000;
/** The server needs a moment to clear what the guests of a closed desk had asked for. */
const DESK_PAUSE_MS = 1500;
/** Somebody has gone there by then, or the guest has given up. */
const ALERTED_UP_TO_MS = 180_000;
const ALERT_MS = 20_000;
const PAYMENT_ALERT_MS = 60_000;
const PAID_MS = 8000;
const REMEMBERED_PAYMENTS = 50;

const toastOf = (requestId: string) => `qr-request-${requestId}`;

/** What guests ask for from their tables, until somebody of the business has dealt with it on any till. */
@Injectable({ providedIn: 'root' })
export class GuestRequests implements SessionStore {
  private readonly chime = inject(Chime);
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly actions = inject(OrderActions);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  private readonly open = new OpenItems<GuestRequest>({
    url: environment.tablino_qr_requests_url,
    everyMs: POLL_MS,
    read: readRequests,
    gone: (id) => this.toasts.dismiss(toastOf(id)),
    found: (requests) =>
      requests
        .filter(({ createdAt }) => serverNow() - readTime(createdAt) <= ALERTED_UP_TO_MS)
        .toSorted((a, b) => timeOf(a) - timeOf(b))
        .forEach((request) => this.alert(request)),
  });
  private paymentsTold: string[] = [];
  private deskTimer?: ReturnType<typeof setTimeout>;

  /** The newest first. */
  readonly requests = computed(() => this.open.all().toSorted((a, b) => timeOf(b) - timeOf(a)));
  /** The kinds of requests at each desk. */
  readonly byDesk = computed(() => {
    const kinds = new Map<string, Set<string>>();
    for (const { deskId, kind } of this.requests())
      if (deskId) kinds.set(deskId, new Set([...(kinds.get(deskId) ?? []), kind]));
    return kinds;
  });

  constructor() {
    inject(GuestCalls).follow(this.byDesk);
  }

  sessionStarted(): void {
    this.open.start();
  }

  connected(): void {
    void this.load();
  }

  sessionEnded(): void {
    clearTimeout(this.deskTimer);
    this.open.stop();
  }

  async load(): Promise<void> {
    await this.open.load();
  }

  /** A guest asks for something right now. */
  receive(value: unknown): void {
    const request = readGuestRequest(value);
    if (request && this.open.add(request)) this.alert(request);
  }

  /** Closing a desk ends what its guests had asked for. */
  deskChanged(deskId: string): void {
    if (!this.byDesk().has(deskId)) return;
    clearTimeout(this.deskTimer);
    this.deskTimer = setTimeout(() => void this.load(), DESK_PAUSE_MS);
  }

  /** Somebody has dealt with it. */
  removeLocal(id: string): void {
    this.open.remove(id);
  }

  /** Answers whether the server knows that somebody has dealt with it. */
  async markRead({ id }: Pick<GuestRequest, 'id'>): Promise<boolean> {
    this.removeLocal(id);
    const body = {
      rest_id: this.calls.restId(),
      notification_id: id,
      user_name: staffNameOf(this.storage),
    };
    try {
      await this.calls.post(environment.tablino_qr_requests_read_url, body, () => undefined, {
        ownToast: true,
      });
      return true;
    } catch {
      if (!(await this.open.bringBack(id))) return true;
      this.toasts.error(this.translations.text('QR_REQUESTS.MARK_FAILED'));
      return false;
    }
  }

  /** Whoever can't get there, since an order is unfinished here or somebody else is at the desk, keeps the request. */
  async openDesk(request: Pick<GuestRequest, 'id' | 'deskId'>): Promise<void> {
    if (!request.deskId || (await this.actions.openDesk(request.deskId))) await this.markRead(request);
  }

  /** A guest has paid from the phone. */
  paymentReceived(value: unknown): void {
    const notice = recordOf(value);
    const reference = textOf(notice?.['ref']);
    if (!notice || !reference || this.paymentsTold.includes(reference)) return;
    this.paymentsTold = [...this.paymentsTold, reference].slice(-REMEMBERED_PAYMENTS);
    const deskId = textOf(notice['desk_id']);
    const amount = amountOf(notice['amount']);
    showPaymentToast(
      {
        kind: 'qr',
        state: 'done',
        title: this.translations.text('PAY_TOAST.QR_PAID', { desk: textOf(notice['desk']) || '—' }),
        amount: amount ? this.currency.format(amount) : undefined,
        detail: textOf(notice['payer']) || undefined,
        action: deskId ? this.goToDesk(() => this.actions.openDesk(deskId)) : undefined,
      },
      { duration: PAID_MS },
    );
  }

  /** What the guest added, a line each. */
  details(request: GuestRequest): string[] {
    return [request.note, ...this.payment(request)].filter(Boolean);
  }

  private payment(request: GuestRequest): string[] {
    return paymentTexts(request, this.translations, (amount) => this.currency.format(amount));
  }

  private alert(request: GuestRequest): void {
    const { id, kind, guest, note } = request;
    const isPayment = kind === 'payment';
    const title = { payment: 'PAYMENT_ALERT_TOAST', bill: 'BILL_TOAST', waiter: 'WAITER_TOAST' }[kind];
    showPaymentToast(
      {
        kind: isPayment ? 'qr' : kind,
        state: isPayment ? 'failed' : 'waiting',
        title: this.translations.text(`QR_REQUESTS.${title}`, { desk: placeOf(request) }),
        note: isPayment ? undefined : note,
        detail: isPayment ? joined(...this.details(request)) : joined(guest, ...this.payment(request)),
        action: this.goToDesk(() => this.openDesk(request)),
      },
      { id: toastOf(id), duration: isPayment ? PAYMENT_ALERT_MS : ALERT_MS },
    );
    void this.chime.ring().catch(() => undefined); // The toast is there.
    haptic('hold');
  }

  private goToDesk(go: () => Promise<unknown>) {
    return { label: this.translations.text('QR_REQUESTS.GO_TO_DESK'), run: () => void go() };
  }
}

/** Those without a time have come right now. */
const timeOf = ({ createdAt }: GuestRequest): number => readTime(createdAt) || Number.MAX_VALUE;

const readRequests = (data: unknown): GuestRequest[] =>
  listOf(data)
    .map(readGuestRequest)
    .filter((request) => request !== null);
