import { roundMoney } from '../../core/formats/round-money';
import { ServerRecord, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { gmpPaysFromSaleData } from './gmp-pays';

/** What a terminal on the shop's network answers to every command. */
export interface GmpAnswer {
  HasError: boolean;
  /** 0 where the terminal names none. */
  ErrorCode: number;
  /** In the terminal's words; '' when it says nothing. */
  Message: string;
  Data: ServerRecord | null;
}

/** What the till does about an error of the terminal. */
export const GMP_ERROR = {
  /** It knows no sale of this order number. */
  notFound: 1,
  /** It cannot say how the sale ended. */
  unknown: 73,
  /** It has to be paired again. */
  notPaired: 74,
  /** The sale is running. */
  ongoing: 130,
  /** The tax office knows no such number. */
  noRecord: 147,
  /** It cannot sell to a payer of electronic invoices. */
  efatura: 198,
} as const;

const COMPLETED = 6;
/** A sale that failed, or was aborted on the terminal. */
export const PAVO_FAILED_STATUS_IDS: ReadonlySet<number> = new Set([7, 11, 12, 13, 23]);

export type GmpSaleStatus = 'completed' | 'failed' | 'ongoing' | 'not_found' | 'unknown';

/** Only `HasError` false says that a command succeeded. Null for what is no answer of a terminal. */
export function readGmpAnswer(body: unknown): GmpAnswer | null {
  const answer = recordOf(body);
  return (
    answer && {
      HasError: answer['HasError'] !== false,
      ErrorCode: numberOf(answer['ErrorCode']) ?? 0,
      Message: textOf(answer['Message']),
      Data: recordOf(answer['Data']),
    }
  );
}

/** Where the sale stands in the terminal's state; 0 when it names none. */
export const gmpStatusId = (data: ServerRecord | null): number => numberOf(data?.['StatusId']) ?? 0;

/** What an answer says about a sale of `expectedAmount`. "failed" is certain only where `HasError` is false. */
export function gmpSaleStatus(answer: GmpAnswer | null, expectedAmount = 0): GmpSaleStatus {
  if (!answer) return 'unknown';
  if (answer.HasError) return statusOfError(answer.ErrorCode);
  const status = gmpStatusId(answer.Data);
  if (PAVO_FAILED_STATUS_IDS.has(status)) return 'failed';
  if (status === COMPLETED) return 'completed';
  const taken = Object.values(gmpPaysFromSaleData(answer.Data) ?? {}).reduce((sum, pay) => sum + pay, 0);
  const isEnough = roundMoney(taken + 0.01) >= roundMoney(expectedAmount);
  return expectedAmount > 0 && isEnough ? 'completed' : 'ongoing';
}

function statusOfError(code: number): GmpSaleStatus {
  if (code === GMP_ERROR.ongoing) return 'ongoing';
  if (code === GMP_ERROR.unknown) return 'unknown';
  return code === GMP_ERROR.notFound ? 'not_found' : 'failed';
}
