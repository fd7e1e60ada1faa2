/*
 * Turns an approval draft into the notice that is posted for a manager, and the socket's replies
 * into plain yes or no answers. write() always gives a notice, even an incomplete one; lackOf()
 * then names the first thing missing, and the caller has to ask it before send(). The reference
 * made in write() is what ties a later answer to its notice. The service lives as long as the app,
 * so the manager asked last is remembered from one window to the next.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { filter, map } from 'rxjs';
import { PrimarySocketService } from '../core/channels/primary-socket.service';
import { Translations } from '../core/languages/translations';
import { sameRecord } from '../core/records/same-record';
import { recordOf, textOf } from '../core/records/server-record';
import { environment } from '../core/requests/environment';
import { LONG_WAIT_MS, ServerCalls } from '../core/requests/server-calls';
import { TokenStorageService } from '../core/session/token-storage.service';
import { ApprovalDraft, ApprovalItem, approvalTitle, exemptionOf } from './approval-draft';

/** What the back office sends to a manager. */
export interface ApprovalNotice {
  rest_id: string;
  desk_name: string;
  items: readonly ApprovalItem[];
  /** The answer names it. */
  ref_code: string;
  type: string;
  reason: string;
  /**
   * Empty when the chosen manager is not on the list or the text has no email form; lackOf()
   * reports that.
   */
  email: string;
}

export interface ApprovalAnswer {
  refCode: string;
  isYes: boolean;
  /** What the manager writes. */
  message: string;
}

/** Notices to the managers of the business, and their answers. */
@Injectable({ providedIn: 'root' })
export class ApprovalNotices {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);

  /**
   * Commas part the managers, and blanks are dropped: "a, b,," gives a and b. No business or no
   * such setting gives an empty list.
   */
  readonly managerEmails = computed(
    () =>
      textOf(this.storage.getRest()?.['manager_email'])
        .split(',')
        .map((email) => email.trim())
        .filter(Boolean),
    // Any setting of the business may change while somebody chooses whom to ask.
    { equal: sameRecord },
  );
  /** Who was asked last; '' for nobody. */
  readonly lastEmail = signal('');

  /**
   * Payloads without a readable reference are left out, so subscribers get whole answers only.
   */
  readonly answers = inject(PrimarySocketService)
    .fromEvent('mvoss_confirm_result')
    .pipe(
      map(readAnswer),
      filter((answer) => answer !== null),
    );

  write(draft: ApprovalDraft, deskName: string, to: string): ApprovalNotice {
    // Only an exemption has a label. It stands before the typed reason with a dash between; if one
    // of the two is empty, the other stands alone.
    const label = exemptionOf(draft.discount) && this.translations.text(approvalTitle(draft));
    return {
      rest_id: this.storage.getRestId(),
      desk_name: deskName.trim() || '-',
      items: draft.items,
      ref_code: newReference(draft.type),
      type: draft.type,
      reason: [label, draft.reason.trim()].filter(Boolean).join(' — '),
      email: this.managerEmails().includes(to) && isEmail(to) ? to : '',
    };
  }

  async send(notice: ApprovalNotice): Promise<void> {
    const options = { ownToast: true, waitMs: LONG_WAIT_MS };
    await this.calls.post(environment.confirm_notice_url, notice, () => undefined, options);
    // Reached only when the post succeeds; a failed one leaves the earlier manager remembered.
    this.lastEmail.set(notice.email);
  }
}

const reasonsMissing = {
  iptal: 'DELETE_REASON_REQUIRED',
  ikram: 'IKRAM_REASON_REQUIRED',
  iskonto: 'DISCOUNT_REASON_REQUIRED',
  cari: 'CARI_REASON_REQUIRED',
  pavo_iptal: 'DELETE_REASON_REQUIRED',
};

/** The key of what a manager would miss in the notice; null when it is whole. */
export function lackOf(
  { rest_id, items, email }: ApprovalNotice,
  { type, reason, discount }: ApprovalDraft,
): string | null {
  // An exemption alone says why by its name.
  const needsReason = !exemptionOf(discount) || !!discount?.value;
  // The order decides which lack is told, and only the first is. An exemption with no discount
  // beside it passes without a reason; with a value of 10 beside it, a typed reason is required.
  const lack = [
    !rest_id && 'APPROVAL_REST_NOT_FOUND',
    !items.length && 'APPROVAL_ITEM_NOT_FOUND',
    needsReason && !reason.trim() && reasonsMissing[type],
    !email && 'APPROVAL_MANAGER_REQUIRED',
  ].find(Boolean);
  return lack ? `ORDERS_V2.ALERTS.${lack}` : null;
}

/**
 * Looks at the form alone: one @, no spaces, and a dot inside the part after it.
 */
const isEmail = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

function newReference(type: string): string {
  const marks = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ';
  // Each byte is brought into the 36 marks by its remainder: 71 gives index 35, a Z.
  const random = Array.from(crypto.getRandomValues(new Uint8Array(6)), (byte) => marks[byte % marks.length]);
  return `${type.toUpperCase()}-${Date.now()}-${random.join('')}`;
}

/** Anything but a yes is a no. */
function readAnswer(payload: unknown): ApprovalAnswer | null {
  const answer = recordOf(payload);
  // Both spellings of the reference are read, the one with the underscore first.
  const refCode = textOf(answer?.['ref_code']) || textOf(answer?.['refCode']);
  if (!answer || !refCode) return null;
  // approved must be the boolean true, so the text "true" is no yes. The status may be in any
  // case: "Approved" counts, "pending" is a no.
  return {
    refCode,
    isYes: answer['approved'] === true || textOf(answer['status']).toLowerCase() === 'approved',
    message: textOf(answer['message']) || textOf(answer['reason']),
  };
}
