/*
 * Loads the four preset lists and carries out each change in the same steps: check the input, read
 * the list anew, compare, send, then read again and tell the person. `write` wraps those steps and
 * turns whatever they throw into a toast and false. `surely` settles whether a request without an
 * answer was done after all. The boolean that comes back tells the window whether it may close,
 * which is not the same as success: a preset that has gone also gives true.
 */
import { Injectable, inject, signal } from '@angular/core';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { Translations } from '../../core/languages/translations';
import { changedFields, sameRecord } from '../../core/records/same-record';
import { environment } from '../../core/requests/environment';
import { NoAnswer, Refusal, ServerCalls, silently } from '../../core/requests/server-calls';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { ConfirmService } from '../../shell/window/confirm.service';
import {
  KINDS,
  NEW_PRESET,
  Preset,
  PresetFields,
  PresetKind,
  bodyOf,
  isPercentage,
  lowerCase,
  readPresets,
} from './preset';

type Lists = Readonly<Record<PresetKind, readonly Preset[]>>;
const ownToast = { ownToast: true };

/**
 * Writes the reasons and quick notes of the business. Each change is laid over what the server has by then: another till may
 * have changed or deleted the same one.
 */
@Injectable()
export class PresetEditing {
  private readonly calls = inject(ServerCalls);
  private readonly channel = inject(GlobalSocketHandler);
  private readonly confirm = inject(ConfirmService);
  private readonly settings = inject(RestSettingsService);
  private readonly storage = inject(TokenStorageService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  /**
   * Replaced one kind at a time by `load`, so a list that fails to come leaves its own old entries
   * and the other kinds as they were.
   */
  private readonly known = signal<Lists>({ delete: [], ikram: [], discount: [], note: [] });
  readonly lists = this.known.asReadonly();
  /** The lists that never came, and whether they still may. */
  private readonly awaited = signal<Partial<Record<PresetKind, 'loading' | 'failed'>>>({
    delete: 'loading',
    ikram: 'loading',
    discount: 'loading',
    note: 'loading',
  });
  readonly missing = this.awaited.asReadonly();

  /** What was sent last, until it is known to stand there: whoever tries again after an outage must not save it twice. */
  private unanswered: { wanted: string; hasArrived: (after: readonly Preset[]) => boolean } | null = null;

  /** In the background; without an answer those known so far stay. */
  async loadAll(): Promise<void> {
    const kinds = Object.keys(KINDS) as PresetKind[];
    // Touches only kinds still being awaited. `load` takes a kind out once its list has come, so a
    // later reload that fails doesn't mark it as missing again.
    const mark = (kind: PresetKind, state: 'loading' | 'failed') =>
      this.awaited.update((awaited) => (awaited[kind] ? { ...awaited, [kind]: state } : awaited));
    await Promise.all(
      kinds.map((kind) => {
        mark(kind, 'loading');
        // Caught for each kind by itself, so one failing list neither rejects the whole nor hides
        // the others.
        return this.load(kind).catch(() => mark(kind, 'failed'));
      }),
    );
  }

  /** Answers whether the window has done its work; `opened` is null for a new one. */
  async save(kind: PresetKind, opened: Preset | null, fields: PresetFields): Promise<boolean> {
    const rest_id = this.storage.getRestId();
    const hasReztoran = this.settings.isReztoranEnabled();
    if (!rest_id) return this.refuse('RESTAURANT_NOT_FOUND');
    if (!fields.text) return this.refuse(kind === 'note' ? 'NOTE_EMPTY' : 'REASON_EMPTY');
    if (kind === 'discount' && hasReztoran && !isPercentage(fields.tutar))
      return this.refuse('DISCOUNT_PERCENT_RANGE');
    return this.write(kind, 'SAVE', async () => {
      // The list in memory may be old, so the comparisons below use what the server has now.
      const before = await this.load(kind);
      const now = opened ? before.find(({ _id }) => _id === opened._id) : NEW_PRESET;
      if (!now) return this.sayItIsGone();
      // Only what the person changed is laid over the current record. If the window opened with 10
      // percent, another till made it 25 and the person changed just the text, 25 is sent.
      const preset = { ...now, ...changedFields<PresetFields>(opened ?? NEW_PRESET, fields) };
      const body = bodyOf(kind, preset, hasReztoran);
      // Kind, id and body together identify an attempt. Any other text or type makes a different
      // string and counts as a new wish.
      const wanted = JSON.stringify([kind, now._id, body]);
      // Has to come before the duplicate check: a reason that did arrive would otherwise be
      // refused as a duplicate of itself, and a note would be added a second time.
      if (this.unanswered?.wanted === wanted && this.unanswered.hasArrived(before))
        return this.finish(kind, 'SAVED');

      // Without its own entry, so a reason may change just its capitals, as from "iade" to "İade".
      // For a new one the id is empty and all entries stay in.
      const others = before.filter(({ _id }) => _id !== now._id);
      if (kind !== 'note' && others.some(({ text }) => lowerCase(text) === lowerCase(preset.text)))
        return this.refuse('DUPLICATE_NAME');
      // Looks for the sent body among entries that were not among the others before. An equal note
      // that already stood there therefore doesn't pass for the new one.
      const hasArrived = (after: readonly Preset[]) =>
        after.some(
          (one) =>
            !others.some(({ _id }) => _id === one._id) && sameRecord(bodyOf(kind, one, hasReztoran), body),
        );
      const send = () =>
        opened
          ? this.calls.put(urlOf(kind, now._id), body, Boolean, ownToast)
          : this.calls.post(urlOf(kind), { rest_id, ...body }, Boolean, ownToast);
      // Noted before sending, so that it is still there if `surely` throws. `finish` clears it.
      this.unanswered = { wanted, hasArrived };
      await this.surely(kind, send, hasArrived);
      return this.finish(kind, 'SAVED');
    });
  }

  async remove(kind: PresetKind, { _id, text }: Preset): Promise<boolean> {
    const title = this.textOf(`${KINDS[kind].answers}_DELETE_CONFIRM`, { name: text });
    const confirm = this.translations.text('COMMON.DELETE');
    // Declining gives false, so the window stays open and nothing is sent.
    if (!(await this.confirm.ask({ title, confirm, danger: true }))) return false;
    return this.write(kind, 'DELETE', async () => {
      const isThere = (presets: readonly Preset[]) => presets.some((one) => one._id === _id);
      // Read after the question, since another till may have deleted it while the person was
      // thinking.
      if (!isThere(await this.load(kind))) return this.sayItIsGone();
      const send = () => this.calls.delete(urlOf(kind, _id), {}, Boolean, ownToast);
      // For a deletion, having arrived means that the id is no longer in the list.
      await this.surely(kind, send, (after) => !isThere(after));
      return this.finish(kind, 'DELETED');
    });
  }

  private async load(kind: PresetKind): Promise<readonly Preset[]> {
    const rest_id = this.storage.getRestId();
    // Without a restaurant id nothing is asked and the list becomes empty.
    const presets = rest_id ? await this.calls.get(urlOf(kind), { rest_id }, readPresets, silently) : [];
    this.known.update((known) => ({ ...known, [kind]: presets }));
    // Drops this kind from the awaited ones by leaving it out of the rest object.
    this.awaited.update(({ [kind]: _, ...awaited }) => awaited);
    return presets;
  }

  /** After a lost answer the list tells whether it was done. */
  private async surely(
    kind: PresetKind,
    send: () => Promise<unknown>,
    hasArrived: (after: readonly Preset[]) => boolean,
  ): Promise<void> {
    try {
      await send();
    } catch (failure) {
      // A refusal is a definite answer and goes on to `write`. Only a missing answer leaves open
      // what the server did.
      if (!(failure instanceof NoAnswer)) throw failure;
      // If the list can't be read either, the change counts as not done and the first failure is
      // reported.
      if (!(await this.load(kind).then(hasArrived, () => false))) throw failure;
    }
  }

  private async write(
    kind: PresetKind,
    what: 'SAVE' | 'DELETE',
    act: () => Promise<boolean>,
  ): Promise<boolean> {
    try {
      return await act();
    } catch (failure) {
      const { reason, message } = failure as Refusal;
      // The code for a taken name may stand in either field. This catches a duplicate that the
      // server finds although the check in `save` passed.
      const isTaken = [reason, message].includes('BAHANE_ALREADY_EXISTS');
      return this.refuse(isTaken ? 'DUPLICATE_NAME' : `${KINDS[kind].answers}_${what}_FAILED`);
    }
  }

  /**
   * The wish is forgotten first, so that saving an equal note later counts as a new one.
   */
  private async finish(kind: PresetKind, what: 'SAVED' | 'DELETED'): Promise<true> {
    this.unanswered = null;
    await this.load(kind).catch(() => undefined); // What was changed stands all the same.
    this.channel.notifyRestSettingsUpdated();
    this.toasts.success(this.textOf(`${KINDS[kind].answers}_${what}`));
    return true;
  }

  /**
   * True although an error is shown: there is nothing left to edit, so the window may close.
   */
  private sayItIsGone(): true {
    this.refuse('GONE');
    return true;
  }

  private refuse(text: string): false {
    this.toasts.error(this.textOf(text), { id: text });
    return false;
  }

  private textOf(key: string, params?: { name: string }): string {
    return this.translations.text(`SETTINGS.ORDER_RECEIPT_PAGE.${key}`, params);
  }
}

/**
 * `list` is also the beginning of a key in `environment`: "quick_notes" reads `quick_notes_url`.
 * Renaming one needs the other renamed too.
 */
const urlOf = (kind: PresetKind, id?: string): string =>
  environment[`${KINDS[kind].list}_url`] + (id ? `/${encodeURIComponent(id)}` : '');
