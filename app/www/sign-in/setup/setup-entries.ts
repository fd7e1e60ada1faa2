/*
 * Holds the wizard's entries as signals, which BusinessCreation reads when it creates the
 * business. Name and phone start from the signed-in account, read once at construction; the number
 * of units follows the sector until the owner sets one.
 */
import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { SECTOR_PRESETS, Sector } from './sector-presets';

export const SETUP_MAX_UNITS = 200;

/** What the owner has told about the business so far. */
@Injectable()
export class SetupEntries {
  private readonly translations = inject(Translations);
  private readonly account = inject(TokenStorageService).getUser();

  readonly firstName = textOf(this.account?.['first_name']);
  readonly email = textOf(this.account?.email);

  readonly sector = signal<Sector>('restoran');
  readonly name = signal('');
  readonly nameError = signal(false);
  /**
   * Keeps digits, plus signs and spaces only: "+00 (12) 34-5" becomes "+00 12 345".
   */
  readonly phone = signal(textOf(this.account?.['phone']).replace(/[^\d+ ]/g, ''));
  /** None until the owner picks one: the sector then has its usual count. */
  private readonly count = signal<number | null>(null);

  readonly def = computed(
    () => SECTOR_PRESETS.find((preset) => preset.key === this.sector()) ?? SECTOR_PRESETS[0],
  );
  readonly deskCount = computed(() => this.count() ?? this.def().defaultCount);
  /** "12 tables" */
  readonly unitText = computed(() =>
    this.translations.text(`ONBOARDING.UNIT.${this.def().unit}`, { count: this.deskCount() }),
  );

  selectSector(key: Sector): void {
    // Picking the same sector again must not lose a count already set; a different one drops it,
    // since 12 tables say nothing about registers.
    if (key === this.sector()) return;
    this.sector.set(key);
    this.count.set(null);
  }

  onName(name: string): void {
    this.name.set(name);
    if (name.trim()) this.nameError.set(false);
  }

  setCount(count: number): void {
    // Rounds first, then clamps to 1 to 200: 0.4 gives 1, and 250 gives 200.
    this.count.set(Math.min(SETUP_MAX_UNITS, Math.max(1, Math.round(count))));
  }
}
