import { PrintProblem } from '../../../page-bridge/desktop-api';
import type { Translations } from '../../core/languages/translations';

/** A printout that did not come out. Phones have no codes: their message is all there is. */
export class PrintFailure extends Error implements Partial<PrintProblem> {
  readonly code?: PrintProblem['code'];
  readonly values: PrintProblem['values'];

  constructor({ message, code, values }: Partial<PrintProblem> & { message?: string }) {
    super(message);
    this.code = code ?? (message ? undefined : 'FAILED');
    this.values = values ?? {};
  }
}

/** What went wrong, in the language of whoever has to look at the printer. */
export function printFailureText(error: unknown, translations: Translations): string {
  if (error instanceof PrintFailure && error.code)
    return translations.text(`PRINT_FAILURE.${error.code}`, { ...error.values });
  return error instanceof Error ? error.message : '';
}
