/*
 * Gets the server's leave to delete a line in up to three calls: what is required, a reference for
 * one channel, and the approval of that reference. For 'sms' a window asks for the code between
 * the last two. The result names the channel, as in `{ sms: reference }`, and is given only once
 * the approval has gone through; failures on the way reject, so the caller must not delete then.
 */
import { Injectable, inject } from '@angular/core';
import { Desk } from '../../checks/desk';
import { EventsApiService } from '../../core/events/events-api.service';
import { ServerRecord, listOf, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { LONG_WAIT_MS, Refusal, ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { Dialogs } from '../../shell/window/dialogs';
import { DeleteApprovalCodeModalComponent } from './delete-approval-code-modal.component';
import { ActionFailure } from './item-actions';
import { lineAddress } from './line-changes';

/** What the server itself wants before it lets a line go: to be told, or a code from somebody's phone. */
@Injectable({ providedIn: 'root' })
export class DeleteApprovals {
  private readonly calls = inject(ServerCalls);
  private readonly events = inject(EventsApiService);
  private readonly storage = inject(TokenStorageService);
  private readonly dialogs = inject(Dialogs);

  /** Gives the reference that lets the line go, by the way in which it was got; undefined when none is wanted. */
  async get(desk: Desk, key: string): Promise<ServerRecord | undefined> {
    const address = lineAddress(desk, key);
    const channels = await this.calls
      .get(`${address}/delete-context`, {}, readChannels, silently)
      .catch((error: unknown) => {
        // A refusal may itself carry the list of required approvals. It then counts as an answer;
        // other errors go on to the caller.
        const wanted = error instanceof Refusal ? readChannels(error.data) : [];
        if (!wanted.length) throw error;
        return wanted;
      });
    // The order is the preference: where both are accepted, 'notice' wins and nobody has to type a
    // code.
    const channel = ['notice', 'sms'].find((each) => channels.includes(each));
    if (!channel) return undefined;
    const phone = channel === 'sms' ? this.phone() : undefined;
    // Only 'sms' can give an empty string here; for 'notice' the phone is undefined and passes. It
    // stops before a reference is asked for.
    if (phone === '') throw new ActionFailure('ORDERS_V2.ALERTS.DELETE_PHONE_MISSING');
    const reference = await this.calls.post(
      `${address}/delete-approvals`,
      { channel, user: { name: this.events.resolveUserName() }, phone },
      (data) => textOf(recordOf(data)?.['reference']),
      { ...silently, waitMs: LONG_WAIT_MS },
    );
    if (!reference) throw new ActionFailure('ORDERS_V2.ALERTS.DELETE_APPROVAL_FAILED');
    // The code comes after the reference, because the window has to show it.
    const proof = channel === 'notice' ? { approved: true } : { code: await this.askForCode(reference) };
    const url = `${environment.delete_approvals_url}/${encodeURIComponent(reference)}/approve`;
    await this.calls.post(url, { channel, ...proof }, () => undefined, silently);
    return { [channel]: reference };
  }

  private async askForCode(reference: string): Promise<string> {
    const code = await this.dialogs.open(DeleteApprovalCodeModalComponent, { reference });
    // Leaving the window without a code ends the whole deletion, not just this question.
    if (!code) throw new ActionFailure('ORDERS_V2.ALERTS.DELETE_CODE_MISSING');
    return code;
  }

  /** Where the code goes to. */
  private phone(): string {
    const staff = this.storage.getPersonnel();
    const numbers = [
      staff?.['phone'],
      staff?.['tel'],
      this.storage.getUser()?.['phone'],
      this.storage.getRest()?.['telephone'],
    ];
    // The person's own numbers come before those of the account and the restaurant. A field may
    // hold several, parted by commas: '111,222' gives '111'.
    const known = numbers.map(textOf).find(Boolean) ?? '';
    return known.split(',').map(textOf).find(Boolean) ?? '';
  }
}

/**
 * Reads the answer and the refusal alike, as both name the approvals in the same field.
 */
const readChannels = (data: unknown): string[] => listOf(recordOf(data)?.['required_approvals']).map(textOf);
