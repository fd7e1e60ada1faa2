import { Injectable, inject } from '@angular/core';
import { OrderToasts } from '../basket/order-toasts';
import { RestSettingsService } from '../core/settings/rest-settings.service';
import { Dialogs } from '../shell/window/dialogs';
import { ApprovalDraft, ApprovalType } from './approval-draft';
import { ApprovalFlowModalComponent } from './approval-flow-modal.component';

/** Asks a manager, where the business wants that. */
@Injectable({ providedIn: 'root' })
export class ManagerApproval {
  private readonly settings = inject(RestSettingsService);
  private readonly dialogs = inject(Dialogs);
  private readonly toasts = inject(OrderToasts);

  isNeeded(type: ApprovalType): boolean {
    if (type === 'cari') return this.settings.isCariApprovalRequired();
    if (type === 'pavo_iptal') return this.settings.isPavoCancelApprovalRequired();
    return this.settings.isCancelApprovalRequired();
  }

  /**
   * Says yes together with the manager, and at once where nobody has to be asked. Every other end is a no, of which the
   * person knows: the manager's own, a minute without an answer, a table that was left.
   */
  async ask(draft: ApprovalDraft): Promise<boolean> {
    if (!this.isNeeded(draft.type)) return true;
    // One question at a time: the manager's phone could not tell them apart.
    if (this.toasts.quiet()) {
      this.toasts.always.warning('ORDERS_V2.ALERTS.PENDING_APPROVAL_BLOCK');
      return false;
    }
    const { promise, resolve } = Promise.withResolvers<boolean>();
    // The window stays a moment longer than the question.
    const approved = () => resolve(true);
    void this.dialogs.open(ApprovalFlowModalComponent, { draft, approved }).finally(() => resolve(false));
    this.toasts.quiet.set(true);
    return promise.finally(() => this.toasts.quiet.set(false));
  }
}
