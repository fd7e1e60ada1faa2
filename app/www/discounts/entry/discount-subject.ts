import { DiscountState, Exemption, ExemptionType } from '../../checks/discount';

/** What a discount is given on: a check, or the portions that a guest pays for. */
export interface DiscountSubject {
  deskName: string;
  /** In force when the window opens. */
  discount: DiscountState;
  exemption: Exemption | null;
  /** Only a whole check can be exempt from VAT. */
  canExempt: boolean;
  /** What it comes to with another discount. The check may go on changing meanwhile. */
  costWith(discount: DiscountState, exemption: ExemptionType | null): DiscountedCost;
  /** Asks the reservation platform to honour a guest's card; null where nobody takes its codes. */
  redeem: ((level: string, code: string) => Promise<ReztoranOutcome>) | null;
}

/** The first less what is taken off gives the total. */
export interface DiscountedCost {
  subtotal: number;
  exempted: number;
  discount: number;
  total: number;
  /** The total less what guests have paid by phone. */
  left: number;
}

/** What became of a guest's code. */
export interface ReztoranOutcome {
  status: 'applied' | 'rejected';
  /** The level of the guest's card; '' when the platform does not say. */
  level: string;
  percent: number | null;
  /** Why not. */
  message: string;
}
