import { InjectionToken } from '@angular/core';
import { Desk } from '../../checks/desk';

export interface CloseOption {
  /** The payment method. */
  index: number;
  label: string;
}

/** With what a desk can be closed in one tap. */
export interface QuickClosePlan {
  /** The desk is the order of an online platform. */
  isOnline: boolean;
  isPaidOnline: boolean;
  platformLabel: string;
  primary: CloseOption | null;
  options: CloseOption[];
  amount: number;
}

export interface QuickCloseResult {
  ok: boolean;
  message: string;
  /** The payment has told the person how it went. */
  isTold?: boolean;
  /** The table where somebody has to see to the rest. */
  deskId?: string;
}

export interface QuickClose {
  /** Null as long as nobody can tell. */
  plan(desk: Desk): QuickClosePlan | null;
  close(desk: Desk, methodIndex: number): Promise<QuickCloseResult>;
}

/** Takes the payment when a desk is closed from its menu; null as long as nobody does. */
export const QUICK_CLOSE = new InjectionToken<QuickClose | null>('quick close', { factory: () => null });
