import { DestroyRef, computed, inject, signal } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { withListChange } from '../../core/records/list-changes';
import { changedFields } from '../../core/records/same-record';
import { RestSettings } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { UndoToastController } from '../toasts/undo-toast';

/**
 * What a change makes of the settings of now. It says what shall be and never "the opposite": other devices change them too,
 * and after a lost answer it is asked again.
 */
export type Edit<T> = (now: T) => Partial<T>;

export interface Answers {
  /** The key of what the person reads when a change was not saved. */
  failed?: string;
  /** Says that it was saved, in place of the offer to take it back. */
  saved?: () => void;
  /** Also sends what is stored in an older way than `write` has it: others may read less of that than the page does. */
  renews?: boolean;
  /** What tells the entries of the page's lists apart; else they are told apart by all that they say. */
  identity?: (entry: never) => string;
}

/** A run of taps on a stepper ends with this pause. */
const PAUSE_MS = 700;

/**
 * The settings of the business as one page shows and changes them. A change is saved at once, shows when the server has taken
 * it, and can be taken back. Only what it changes is sent, laid over what the server has by then.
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

  private readonly stored = computed(() => this.read(this.storage.getRest()?.settings ?? {}));
  /** On their way to the server, oldest first. */
  private readonly edits = signal<readonly Edit<T>[]>([]);
  /** What a stepper has reached, until it is saved. */
  private readonly steps = signal<Partial<T>>({});
  private pause?: { timer: ReturnType<typeof setTimeout>; save: () => void };
  private isLeft = false;

  /** What the server has, and the number that a stepper has reached. */
  readonly value = computed<T>(() => ({ ...this.stored(), ...this.steps() }));
  /** What it will be with all that is on its way, for the next change of a list. */
  readonly expected = computed<T>(() => ({ ...this.edits().reduce(edited, this.stored()), ...this.steps() }));

  /** `read` makes the page's fields of the stored settings, `write` makes settings of the fields. */
  constructor(
    private readonly read: (settings: RestSettings) => T,
    private readonly write: (fields: T) => RestSettings,
    private readonly answers: Answers = {},
  ) {
    inject(DestroyRef).onDestroy(() => {
      this.isLeft = true;
      this.rest();
      this.toast.destroy();
    });
  }

  /** `detail` says in the person's words what was changed; `back` undoes what is more than a new value. */
  change(change: Partial<T> | Edit<T>, detail: string, back?: Edit<T>): void {
    const edit = typeof change === 'function' ? change : () => change;
    void this.save(edit, detail, back);
  }

  /** For a window that stays until its change is saved: the answer is whether it was. */
  save(edit: Edit<T>, detail: string, back?: Edit<T>): Promise<boolean> {
    return this.send(edit, detail, back);
  }

  /** For steppers: taps that follow each other quickly are one change. */
  step(change: Partial<T>, detail: string): void {
    this.steps.update((steps) => ({ ...steps, ...change }));
    clearTimeout(this.pause?.timer);
    const save = () => void this.saveSteps(this.steps(), detail);
    this.pause = { timer: setTimeout(() => this.rest(), PAUSE_MS), save };
  }

  private rest(): void {
    clearTimeout(this.pause?.timer);
    this.pause?.save();
    this.pause = undefined;
  }

  private async saveSteps(steps: Partial<T>, detail: string): Promise<void> {
    await this.send(() => steps, detail);
    // The stepper may have been taken further meanwhile.
    if (this.steps() === steps) this.steps.set({});
  }

  /** Without `back` the fields get the values that the server had before; null when there is no way back. */
  private async send(edit: Edit<T>, detail: string, back?: Edit<T> | null): Promise<boolean> {
    const { failed = 'SETTINGS.ORDER_SCREEN.SAVE_FAILED', saved } = this.answers;
    let change: { before: Partial<T>; after: Partial<T> } | undefined;
    const changeNewest = (newest: RestSettings) => {
      const now = this.read(newest);
      // Asked again after a lost answer, the server may have the change already.
      if (!change) {
        const after = edit(now);
        change = { before: pick(now, after), after };
      }
      return this.patch(newest, now, edit);
    };
    this.edits.update((edits) => [...edits, edit]);
    const isSaved = await this.settings.changeSettings(changeNewest, { failed });
    this.edits.update((edits) => edits.filter((each) => each !== edit));
    if (isSaved && saved) saved();
    else if (this.isLeft) return isSaved;
    else if (!isSaved) this.toast.hide();
    else if (back === null) this.say('UNDONE');
    else
      this.say('SAVED', detail, () => void this.send(back ?? ((now) => this.undone(now, change!)), '', null));
    return isSaved;
  }

  /** The fields as they were before a change; of a list only what it has changed there. */
  private undone(now: T, { before, after }: { before: Partial<T>; after: Partial<T> }): Partial<T> {
    const fields = Object.keys(before) as (keyof T)[];
    const undo = (field: keyof T) => {
      const [was, is] = [before[field], after[field]];
      if (!Array.isArray(was) || !Array.isArray(is)) return was;
      return withListChange(
        now[field] as unknown[],
        { before: is, after: was },
        this.answers.identity as never,
      );
    };
    return Object.fromEntries(fields.map((field) => [field, undo(field)])) as Partial<T>;
  }

  private patch(newest: RestSettings, now: T, edit: Edit<T>): RestSettings {
    // What was never stored is as if it had been stored as usual.
    const before = this.answers.renews ? { ...this.write(this.read({})), ...newest } : this.write(now);
    return changedFields(before, this.write(edited(now, edit)));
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
