import type { PrintProblem } from '../../page-bridge/desktop-api.ts';

/** Its message is for logs, and for whoever has no other words. */
export class PrintError extends Error implements PrintProblem {
  readonly code: PrintProblem['code'];
  readonly values: PrintProblem['values'];

  constructor(code: PrintProblem['code'], message: string, values: PrintProblem['values'] = {}) {
    super(message);
    this.code = code;
    this.values = values;
  }
}
