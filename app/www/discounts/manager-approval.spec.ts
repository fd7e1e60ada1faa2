/*
 * Plays the manager's side of an approval against a test server: a test asks, reads the notice
 * that went out, and sends back an answer with the `ref_code` found in it. That code ties an
 * answer to its question, so most of the steps depend on reading the notice first. The promise of
 * `ask` tells how it ended, while the text of the window and the toasts tell what the person saw.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { OrderToasts } from '../basket/order-toasts';
import { TokenStorageService } from '../core/session/token-storage.service';
import { whileTimeFlies } from '../core/testing/fast-time';
import { ServerBed, serverBed } from '../core/testing/server-bed';
import { Dialogs } from '../shell/window/dialogs';
import { ApprovalDraft } from './approval-draft';
import { ManagerApproval } from './manager-approval';

let bed: ServerBed;
let approval: ManagerApproval;

const deletion: ApprovalDraft = { type: 'iptal', items: [{ name: 'Çay', count: 2 }], reason: 'Soğuk' };

beforeEach(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  bed = await serverBed();
  // Approval has to be wanted for deletions; otherwise `ask` says yes at once and no notice goes
  // out.
  bed.set({ cancel_send_notice: true });
  const storage = TestBed.inject(TokenStorageService);
  storage.setRest({ ...storage.getRest()!, manager_email: 'lale@demo.test' });
  // The answers come from the tests themselves, through `answer`.
  await bed.control('manager', { answer: 'nothing' });
  approval = TestBed.inject(ManagerApproval);
});

/** The notice that a manager was sent last. */
async function notice(count = 1): Promise<{ ref_code: string; email: string }> {
  // Tries again until exactly `count` notices have arrived, since the request leaves some time
  // after the question. With a count of 0 there is no last one, and the result is undefined.
  return vi.waitFor(async () => {
    const requests = await bed.control<{ path: string; body: never }[]>('requests');
    const notices = requests.filter(({ path }) => path === '/mvoss/confirm').map(({ body }) => body);
    expect(notices).toHaveLength(count);
    return notices[count - 1];
  });
}

const answer = (payload: object) => bed.tell('mvoss_confirm_result', payload);
/**
 * Empty text while no window is open, so a waiting expectation simply fails and is tried again.
 */
const shown = () => document.querySelector('.window-frame')?.textContent ?? '';

/**
 * Looks only in windows that are not inert, so a window lying underneath gets no tap. Throws when
 * no button has the text, which lets `vi.waitFor` repeat it until the button is there.
 */
function press(text: string): void {
  const buttons = [...document.querySelectorAll<HTMLElement>('.app-window:not([inert]) button')];
  buttons.find((button) => button.textContent.includes(text))!.click();
}

it.each([
  ['yes', { approved: true }, true],
  ['yes in a word', { approved: false, status: 'APPROVED' }, true],
  ['no', { approved: false, message: 'Ask me first' }, false],
])('takes the manager’s %s to this question, and no other answer', async (_, words, isYes) => {
  const asked = approval.ask(deletion);
  const { ref_code, ...rest } = await notice();
  expect(rest).toMatchObject({ email: 'lale@demo.test', reason: 'Soğuk', type: 'iptal' });
  // Another question's yes must change nothing: `quiet` is still true, so this one is still open.
  answer({ ref_code: 'IPTAL-1-OTHER', approved: true });
  expect(TestBed.inject(OrderToasts).quiet()).toBe(true);
  answer({ ref_code, ...words });
  // After a no the window stays to show the manager's words, and `ask` settles with false only
  // once the window has closed. A yes settles it without that.
  if (!isYes) {
    await vi.waitFor(() => expect(shown()).toContain('Ask me first'));
    TestBed.inject(Dialogs).closeAll();
  }
  expect(await asked).toBe(isYes);
  expect(TestBed.inject(OrderToasts).quiet()).toBe(false);
});

it('takes no yes after a minute, and asks once more when the person wants', async () => {
  let asked = Promise.resolve(false);
  // The question is asked inside the callback, so that its minute falls into the fast stretch; the
  // limit of 70 seconds leaves room for the minute to run out.
  await whileTimeFlies(() => {
    asked = approval.ask(deletion);
    return vi.waitFor(() => expect(shown()).toContain('TIMEOUT_TITLE'), 70_000);
  });
  const { ref_code } = await notice();
  answer({ ref_code, approved: true });
  press('RESEND');
  const again = await notice(2);
  // The first code stays dead after the resend: the window goes on waiting, and only the code of
  // the second notice brings the yes.
  answer({ ref_code, approved: true });
  expect(shown()).toContain('WAITING_TITLE');
  answer({ ref_code: again.ref_code, approved: true });
  expect(await asked).toBe(true);
});

it('takes the yes to a question of which the back office has not said that it passed it on', async () => {
  // The request arrives and is recorded, but its answer gets lost. The person is told that sending
  // failed, yet the question stays open for the manager's yes.
  await bed.control('faults', { method: 'POST', path: '/mvoss/confirm', kind: 'lose-answer' });
  const asked = approval.ask(deletion);
  const { ref_code } = await notice();
  await vi.waitFor(() => expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.APPROVAL_SEND_FAILED']));
  answer({ ref_code, approved: true });
  expect(await asked).toBe(true);
});

it('asks the manager who was chosen, whatever others change about the business meanwhile', async () => {
  const storage = TestBed.inject(TokenStorageService);
  storage.setRest({ ...storage.getRest()!, manager_email: 'lale@demo.test,ali@demo.test' });
  void approval.ask(deletion);
  await vi.waitFor(() => press('ali@demo.test'));
  // The settings change between choosing and sending; the notice must still go to the address that
  // was pressed, not to the first in the list.
  bed.set({ kuver_sor: false });
  await vi.waitFor(() => press('SEND'));
  expect(await notice()).toMatchObject({ email: 'ali@demo.test' });
  TestBed.inject(Dialogs).closeAll();
});

it('sends no notice about a card’s money before somebody has confirmed the only manager', async () => {
  bed.set({ pavo_cancel_send_notice: true });
  // This type has a setting of its own. Unlike a deletion, which goes out to a single manager
  // without a tap, it waits for SEND.
  void approval.ask({ ...deletion, type: 'pavo_iptal' });
  await vi.waitFor(() => expect(shown()).toContain('lale@demo.test'));
  await expect(notice(0)).resolves.toBeUndefined();
  press('SEND');
  expect(await notice()).toMatchObject({ email: 'lale@demo.test' });
  TestBed.inject(Dialogs).closeAll();
});

it('says no when the table is left meanwhile, and tells the person', async () => {
  const asked = approval.ask(deletion);
  await notice();
  // Left only once the window says to whom the notice went, so it is the waiting that is broken
  // off and not the sending.
  await vi.waitFor(() => expect(shown()).toContain('WAITING_SENT_TO'));
  TestBed.inject(Dialogs).closeAll();
  expect(await asked).toBe(false);
  expect(bed.toasts).toEqual(['ORDERS_V2.ALERTS.APPROVAL_CANCELLED']);
});
