import { DestroyRef, computed, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { sameRecord } from '../../core/records/same-record';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { UndoToastController } from '../toasts/undo-toast';

/**
 * What a change makes of the settings of now. It says what shall be and never "the opposite": other devices change them too,
 * and after a lost answer it is asked again.
 */
export type Edit<T> = (now: T) => Partial<T>;

/** A run of taps on a stepper ends with this pause. */
const PAUSE_MS = 700;

/**
 * The settings of the business as one page shows and changes them. A change shows and is saved at once, and can be taken
 * back. Only what it changes is sent, laid over what the server has by then, and only that goes back when it is not saved.
 *
 *   readonly form = new SettingsForm(
 *     (settings) => ({ market: readFlag(settings['market'], false) }),
 *     ({ market }) => ({ market }),
 *   );
 *   form.change({ market: true }, 'Market: on');
 */
export class SettingsForm<T extends object> {
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);
  /** Confirms changes, also of what this device alone keeps. */
  readonly toast = new UndoToastController();

  /** On their way to the server, oldest first. */
  private readonly edits = signal<readonly Edit<T>[]>([]);
  /** What a stepper has reached, until it rests. */
  private readonly steps = signal<Partial<T>>({});
  private stepsBack: Partial<T> = {};
  private pause?: ReturnType<typeof setTimeout>;
  private queue: Promise<unknown> = Promise.resolve();
  private isLeft = false;

  readonly value = computed<T>(() => ({
    ...this.edits().reduce(edited, this.read(this.storage.getRest()?.settings ?? {})),
    ...this.steps(),
  }));

  /** `read` makes the page's fields of the stored settings, `write` makes settings of the fields. */
  constructor(
    private readonly read: (settings: RestSettings) => T,
    private readonly write: (fields: T) => RestSettings,
    private readonly failed = 'SETTINGS.ORDER_SCREEN.SAVE_FAILED',
  ) {
    inject(DestroyRef).onDestroy(() => {
      this.isLeft = true;
      clearTimeout(this.pause);
      this.toast.destroy();
    });
  }

  /** `detail` says in the person's words what was changed; `back` undoes what is more than a new value. */
  change(change: Partial<T> | Edit<T>, detail: string, back?: Edit<T>): void {
    const edit = typeof change === 'function' ? change : () => change;
    const before = this.value();
    void this.save(edit, detail, back ?? (() => pick(before, edit(before))));
  }

  /** For steppers: taps that follow each other quickly are one change. */
  step(change: Partial<T>, detail: string): void {
    this.stepsBack = { ...pick(this.value(), change), ...this.stepsBack };
    this.steps.update((steps) => ({ ...steps, ...change }));
    clearTimeout(this.pause);
    this.pause = setTimeout(() => {
      const [steps, back] = [this.steps(), this.stepsBack];
      this.stepsBack = {};
      void this.save(
        () => steps,
        detail,
        () => back,
      );
      this.steps.set({});
    }, PAUSE_MS);
  }

  private async save(edit: Edit<T>, detail: string, back: Edit<T> | null): Promise<void> {
    this.edits.update((edits) => [...edits, edit]);
    const saving = this.queue.then(() =>
      this.settings.changeSettings((newest) => this.patch(newest, edit), { failed: this.failed }),
    );
    this.queue = saving;
    const isSaved = await saving;
    this.edits.update((edits) => edits.filter((each) => each !== edit));
    if (this.isLeft) return;
    if (!isSaved) this.toast.hide();
    else if (back) this.say('SAVED', detail, () => void this.save(back, '', null));
    else this.say('UNDONE');
  }

  private patch(newest: RestSettings, edit: Edit<T>): RestSettings {
    const now = this.read(newest);
    const before = this.write(now);
    const after = Object.entries(this.write(edited(now, edit)));
    return Object.fromEntries(after.filter(([key, value]) => !sameRecord(value, before[key])));
  }

  private say(what: string, detail?: string, undo?: () => void): void {
    this.toast.show(this.translations.text(`SETTINGS.ORDER_SCREEN.${what}`), detail, undo);
  }
}

const edited = <T extends object>(now: T, edit: Edit<T>): T => ({ ...now, ...edit(now) });

/** The fields of `change` as they are in `all`. */
function pick<T extends object>(all: T, change: Partial<T>): Partial<T> {
  const fields = Object.keys(change) as (keyof T)[];
  return Object.fromEntries(fields.map((field) => [field, all[field]])) as Partial<T>;
}
