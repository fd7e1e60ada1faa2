import { inject } from '@angular/core';
import { textOf } from '../records/server-record';
import { TokenStorageService } from '../session/token-storage.service';
import { isLocalPavoTerminal, isTabletDisabled } from './payment-terminals';
import { printerByName, receiptPrinter } from './receipt-printers';
import { readFlag } from './setting-values';
import { SETTINGS } from './settings';

/** Each row of `SETTINGS`, as a question about the business of now. */
type Questions = {
  readonly [Question in keyof typeof SETTINGS]: () => ReturnType<(typeof SETTINGS)[Question]['of']>;
};

class Answers {
  protected readonly storage = inject(TokenStorageService);

  constructor() {
    for (const [question, setting] of Object.entries(SETTINGS))
      Object.assign(this, { [question]: () => setting.of(this.storage.getRest()?.settings) });
  }
}

/**
 * What the business has decided: the questions of `SETTINGS`, and here those that take more than one of them. A template, a
 * `computed` or an effect that asks follows every change, made here, in another window or on another till.
 */
export abstract class RestSettingsReader extends (Answers as new () => Answers & Questions) {
  /** For settings whose key is known only when it is asked. */
  readBooleanSetting(key: string, whenMissing: boolean): boolean {
    return readFlag(this.storage.getRest()?.settings?.[key], whenMissing);
  }

  readonly getReceiptPrinterIp = () => receiptPrinter(this.getOrderReceiptPrinters())?.ip ?? null;
  readonly getPrinterIpByName = (name: string) =>
    printerByName(this.getOrderReceiptPrinters(), name)?.ip ?? null;
  readonly getFallbackPrinterIp = () =>
    this.getPrinterIpByName(this.getFallbackPrinterName()) ?? this.getReceiptPrinterIp();

  readonly hasGmpPavoTerminal = () => this.getPavoTerminals().some(isLocalPavoTerminal);
  readonly allPavoTerminalsAreCloud = () => this.getPavoTerminals().length > 0 && !this.hasGmpPavoTerminal();
  readonly isIngenicoEnabled = () =>
    this.hasIngenico() && this.getIngenicoTerminals().length > 0 && !isTabletDisabled();

  readonly isCosmetics = () => this.getSector() === 'cosmetics_store';
  readonly shouldAskKuver = () => !this.isCosmetics() && this.isKuverAsked();
  readonly isDogrudanSatisEnabled = () =>
    this.isOrderScreenModuleEnabled() && this.getOrderScreenConfig().dogrudanSatis;
  readonly isOrderScreenHidden = () => this.isCosmetics() && !this.isOrderScreenModuleEnabled();
  readonly getRestName = () => textOf(this.storage.getRest()?.name);
}
