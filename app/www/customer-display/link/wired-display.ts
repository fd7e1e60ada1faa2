import { Signal } from '@angular/core';
import { CustomerDisplayState } from '../customer-display-state';
import { CustomerDisplayScreen } from './display-target';

/** A display on a screen of this device. None of this fails: a display that does not open stays closed. */
export interface WiredDisplay {
  readonly screens: Signal<readonly CustomerDisplayScreen[]>;
  readonly isOpen: Signal<boolean>;
  readScreens(): Promise<void>;
  /** Without an id on the first screen that does not show the till. */
  open(screenId?: number): Promise<void>;
  show(state: CustomerDisplayState): void;
  close(): void;
}
