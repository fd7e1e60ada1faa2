import { Injectable, computed, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { recordOf, recordsOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';

/** A note that staff need so often that they only tap it. */
export interface QuickNote {
  _id: string;
  note: string;
  /** For a line ("urun") or for the whole check ("adisyon"). */
  type: string;
}

/** Offered as long as the business has written none of its own. */
const DEFAULT_NOTES = {
  PRODUCT: ['RARE', 'WELL_DONE', 'NO_ONIONS', 'NOT_SPICY', 'TO_GO'],
  DESK: ['HURRY', 'ALLERGY', 'BIRTHDAY', 'SEPARATE_BILLS', 'HIGH_CHAIR'],
};
/** Those that shops and salons can use, too. */
const WITHOUT_FOOD = ['HURRY', 'SEPARATE_BILLS'];

/** The quick notes of the business. */
@Injectable({ providedIn: 'root' })
export class QuickNotes {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly settings = inject(RestSettingsService);
  private readonly translations = inject(Translations);
  private readonly all = signal<{ restId: string; notes: readonly QuickNote[] }>({ restId: '', notes: [] });

  private readonly quickNotesAll = computed(() => this.all().notes);
  readonly productQuickNotes = computed<readonly QuickNote[]>(() => {
    const notes = this.quickNotesAll().filter(({ type }) => type === 'urun');
    return notes.length
      ? notes
      : this.defaults('PRODUCT').map((note, i) => ({ _id: `default-urun-${i}`, note, type: 'urun' }));
  });
  readonly deskQuickNotes = computed(() => {
    const notes = this.quickNotesAll().filter(({ type }) => type === 'adisyon');
    return notes.length ? notes.map(({ note }) => note) : this.defaults('DESK');
  });

  /** In the background; without an answer those known so far stay. */
  async loadQuickNotes(): Promise<void> {
    const restId = this.storage.getRestId();
    if (!restId) return;
    if (restId !== this.all().restId) this.all.set({ restId, notes: [] });
    const url = environment.quick_notes_url;
    const notes = await this.calls.get(url, { rest_id: restId }, readQuickNotes, silently).catch(() => null);
    if (notes && restId === this.all().restId) this.all.set({ restId, notes });
  }

  private defaults(kind: keyof typeof DEFAULT_NOTES): string[] {
    const servesFood = this.settings.getSector() === 'restaurant';
    return DEFAULT_NOTES[kind]
      .filter((name) => servesFood || WITHOUT_FOOD.includes(name))
      .map((name) => this.translations.text(`ORDERS_V2.QUICK_NOTES.${kind}.${name}`));
  }
}

const readQuickNotes = (data: unknown): QuickNote[] =>
  recordsOf(recordOf(data)?.['items'])
    .map((item) => ({ _id: textOf(item['_id']), note: textOf(item['note']), type: textOf(item['type']) }))
    .filter(({ note }) => note);
