import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { ServerBed } from '../../../core/testing/server-bed';
import { Dialogs } from '../../../shell/window/dialogs';
import { DeviceQuestionComponent } from '../device-question.component';
import { IngenicoResumeModalComponent } from '../ingenico-resume-modal.component';
import { IngenicoTerminalModalComponent } from '../ingenico-terminal-modal.component';
import { ResumeRequest } from '../resume-draft';

/** By the last word of the button that goes ahead; `resume` stands for the rest of a receipt. */
export type Answers = Record<string, (asked: Asked) => unknown>;
type Asked = { text?: string; request?: ResumeRequest };

/**
 * Answers every question about a device as somebody does who looks at it: whether a receipt came out, and with a new roll
 * when the paper is gone. Gives what was asked, in order; `answers` go first.
 */
export function honestCashier(bed: ServerBed, answers: Answers = {}, asked: string[] = []): string[] {
  const hasReceipt = async () => {
    const { charges } = await bed.control<{ charges: { reference: string }[] }>('ledger');
    const papers = await bed.papers();
    const last = charges.at(-1)?.reference;
    return !!last && papers.some(({ text }) => text.includes(last));
  };
  const usual: Answers = {
    NO_OPEN_RECEIPT_YES: hasReceipt,
    PAPER_OUT_CONTINUE: async () => !!(await bed.control('devices/ingenico', { trouble: 'none' })),
    resume: ({ request }) => [[1, request!.remaining]],
  };
  const open = async (component: unknown, inputs: Record<string, unknown>): Promise<unknown> => {
    if (component === IngenicoTerminalModalComponent) return (inputs['terminals'] as unknown[])[0];
    const isRest = component === IngenicoResumeModalComponent;
    if (!isRest && component !== DeviceQuestionComponent) return null;
    const name = isRest ? 'resume' : String(inputs['yes']).split('.').at(-1)!;
    asked.push(name);
    // People need a moment to look.
    await new Promise((done) => setTimeout(done, 2_000));
    return (answers[name] ?? usual[name] ?? (() => true))(inputs);
  };
  vi.spyOn(TestBed.inject(Dialogs), 'open').mockImplementation(open as Dialogs['open']);
  return asked;
}
