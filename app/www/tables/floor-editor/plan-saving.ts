/*
 * Loads the plan and the desks of a saloon into the drawing, and saves, removes or replaces the
 * plan on the server. The server's plan is the base of the drawing; a draft kept on the device is
 * laid over it. While the room is open, an effect writes unsaved work to the device and removes it
 * once nothing is dirty. Loading, saving and answers to a conflict all end in the same state
 * signals. After a wait the code compares the saloon again, since another one may have been chosen
 * meanwhile.
 */
import { DestroyRef, Injectable, computed, effect, inject, signal } from '@angular/core';
import { Desk, readDesk } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { listOf, numberOf, textOf } from '../../core/records/server-record';
import { sameRecord } from '../../core/records/same-record';
import { AuthService } from '../../core/session/auth.service';
import { readFromDevice } from '../../core/storage/device-storage';
import { Toasts } from '../../core/toasts/toasts';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskContests } from '../desks/desk-contests';
import { FloorPlan, withRoomForAll } from '../floor/floor-plan';
import { FloorPlanError, FloorPlanService } from '../floor/floor-plan.service';
import { SaloonService } from '../saloons/saloon.service';
import { FloorDraft, draftOf, isNewDesk, withTables } from './floor-draft';
import { FloorAdding } from './floor-adding';
import { FloorDrawing } from './floor-drawing';
import { keepDraft, takeKeptDraft } from './kept-draft';
import { LegacyFloorLayout, importLegacyLayout, readLegacyLayout } from './older-layout';

/** What earlier versions have kept on the device, by saloon. */
const LEGACY_LAYOUT_KEY = 'table-layout-v2:';

/** Brings the plan of a saloon to the screen and back to the server. What was drawn is lost to nobody without a question. */
@Injectable()
export class PlanSaving {
  private readonly drawing = inject(FloorDrawing);
  private readonly adding = inject(FloorAdding);
  private readonly contests = inject(DeskContests);
  private readonly plans = inject(FloorPlanService);
  private readonly saloons = inject(SaloonService);
  private readonly auth = inject(AuthService);
  private readonly confirm = inject(ConfirmService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly saloonId = signal('');
  private readonly state = signal<'loading' | 'open' | 'failed'>('loading');
  private readonly error = signal('');
  private readonly room = signal('');
  private readonly savingNow = signal(false);
  private readonly conflict = signal<number | null>(null);
  private readonly older = signal<LegacyFloorLayout | null>(null);
  /**
   * A save may outlive this service. It then still tells its result but leaves the drawing alone.
   */
  private isGone = false;

  readonly isLoading = computed(() => this.state() === 'loading');
  readonly isOpen = computed(() => this.state() === 'open');
  /** The key of why there is nothing to draw on. */
  readonly loadError = computed(() => (this.state() === 'failed' ? this.error() : ''));
  readonly roomName = this.room.asReadonly();
  readonly saving = this.savingNow.asReadonly();
  /** Somebody else has saved another plan since. */
  readonly remoteChanged = computed(() => {
    // Undefined is a plan not known at the moment and no sign of a change. Null is no plan and
    // counts as version 0, so a removed plan is noticed too.
    const plan = this.plans.plans().get(this.saloonId());
    const isOther = plan !== undefined && (plan?.version ?? 0) !== this.drawing.draft().version;
    return isOther && this.isOpen() && !this.saving();
  });
  /** The version with which somebody was faster. */
  readonly conflictVersion = this.conflict.asReadonly();
  /** A plan of an earlier version that nobody has brought over yet. */
  readonly legacyPayload = this.older.asReadonly();

  constructor() {
    effect(() => {
      // Only while open: during loading the drawing is not dirty yet, and writing null would
      // delete the draft that load() is about to take. A drag is written once it has ended.
      if (this.isOpen() && !this.drawing.isDragging())
        keepDraft(this.saloonId(), this.drawing.isDirty() ? this.drawing.draft() : null);
    });
    // After a time without news, the till forgets the plans that the tables do not show.
    effect(() => {
      if (this.isOpen() && !this.plans.plans().has(this.saloonId()))
        void this.plans.loadPlan(this.saloonId()).catch(() => undefined); // Saving will tell.
    });
    inject(DestroyRef).onDestroy(() => (this.isGone = true));
  }

  async load(saloonId = this.saloonId()): Promise<void> {
    if (!saloonId) return;
    this.saloonId.set(saloonId);
    this.state.set('loading');
    void this.readOtherRooms(saloonId);
    // The two failures become different values: null is a valid answer for a plan and means that
    // there is none, so a failed read has to be undefined.
    const [room, plan] = await Promise.all([
      this.plans.loadRoom(saloonId).catch(() => null),
      this.plans.loadPlan(saloonId, { force: true }).catch(() => undefined),
    ]);
    // Taking a draft does not delete it; one from another window moves under the key of this one.
    // If the load fails below, the next try finds it again.
    const kept = await takeKeptDraft(saloonId);
    if (saloonId !== this.saloonId()) return;
    // Opening with an empty plan after a failed read would invite somebody to save over the real
    // one.
    if (!room || plan === undefined || room.type) {
      this.error.set(room?.type ? 'FLOOR_PLAN.ERRORS.PLATFORM_ROOM' : 'FLOOR_PLAN.EDITOR.LOAD_FAILED');
      this.state.set('failed');
      return;
    }
    this.room.set(room.name);
    this.applyServerPlan(plan, room.desks);
    this.older.set(plan ? null : readLegacyLayout(readFromDevice(LEGACY_LAYOUT_KEY + saloonId)));
    // Laid over the server's plan as a change, so that undo leads back to it. An equal draft would
    // only add an empty step and a needless message.
    if (kept && !sameRecord(kept, this.drawing.draft())) {
      this.drawing.mutate(() => kept);
      this.toasts.info(this.translations.text('FLOOR_PLAN.EDITOR.DRAFT_KEPT'));
    }
    this.state.set('open');
  }

  /** Nothing can be drawn until the saved plan is on the screen, which would be lost with it. */
  async save(baseVersion = this.drawing.draft().version): Promise<void> {
    if (this.saving()) return;
    // Set before the first wait, so that a second call returns above and nobody draws into a plan
    // already on its way.
    this.hold(true);
    // Remembered, because this.saloonId() may name another room by the time the server answers.
    const saloonId = this.saloonId();
    const draft = this.drawing.draft();
    const isThere = (id: string) => this.drawing.roomDesks().some(({ _id }) => _id === id);
    // Desks that the room no longer has need no deleting.
    const deleteDesks = draft.deletedDesks.filter(isThere);
    try {
      // The return passes through finally and releases the drawing. If the room cannot be read,
      // the error goes to the catch and nothing is saved.
      if (deleteDesks.length && !(await this.areFree(deleteDesks))) return;
      const { plan, skipped_desks } = await this.plans.savePlan({
        saloonId,
        baseVersion,
        plan: {
          ...draft,
          tables: draft.tables.filter(({ desk_id }) => this.drawing.desksById().has(desk_id)),
        },
        newDesks: Object.entries(draft.newDesks).map(([temp_id, name]) => ({ temp_id, name })),
        deleteDesks,
      });
      // Done by hand, because the effect no longer runs once the service is gone, and the saved
      // draft would come back on the next visit.
      keepDraft(saloonId, null);
      this.conflict.set(null);
      this.tellSaved(plan.version, skipped_desks.length);
      if (saloonId === this.saloons.selectedSaloonId()) void this.saloons.refreshSelectedSaloonSilently();
      // From here on the drawing is replaced, which must not happen to that of another room.
      if (this.isGone || saloonId !== this.saloonId()) return;
      const room = await this.plans.loadRoom(saloonId).catch(() => null);
      this.applyServerPlan(plan, room?.desks ?? this.desksAfter(draft, plan));
    } catch (error) {
      this.handleSaveError(error);
    } finally {
      this.hold(false);
    }
  }

  keepDrawing(): void {
    this.conflict.set(null);
  }

  async loadTheirs(): Promise<void> {
    this.conflict.set(null);
    await this.reload();
  }

  /** Only a plan that was read can be replaced, and none that somebody saves after that. */
  async overwriteTheirs(): Promise<void> {
    const theirs = await this.plans.loadPlan(this.saloonId(), { force: true }).catch(() => undefined);
    // The conflict stays set, so the question remains open for another try.
    if (theirs === undefined)
      return this.toasts.error(this.translations.text('FLOOR_PLAN.EDITOR.LOAD_FAILED'));
    this.conflict.set(null);
    // On a draft of version 3, with 6 just read, 6 is sent as the base. If somebody saves 7 in
    // between, the server can refuse again. No plan counts as 0.
    await this.save(theirs?.version ?? 0);
  }

  /** Back to the saved plan. */
  async discard(): Promise<void> {
    if (await this.mayLose('FLOOR_PLAN.EDITOR.DISCARD_CONFIRM', 'FLOOR_PLAN.EDITOR.DISCARD'))
      await this.reload();
  }

  async removePlan(): Promise<void> {
    const remove = this.translations.text('FLOOR_PLAN.EDITOR.REMOVE_PLAN');
    const text = this.translations.text('FLOOR_PLAN.EDITOR.REMOVE_PLAN_CONFIRM');
    if (!(await this.confirm.ask({ title: remove, text, confirm: remove, danger: true }))) return;
    // Nothing may be drawn while the plan goes, because the reload afterwards would throw it away.
    this.hold(true);
    const isRemoved = await this.plans.removePlan(this.saloonId()).catch(() => false);
    this.hold(false);
    if (!isRemoved) return this.toasts.error(this.translations.text('FLOOR_PLAN.ERRORS.SAVE_FAILED'));
    this.toasts.success(this.translations.text('FLOOR_PLAN.EDITOR.PLAN_REMOVED'));
    await this.reload();
  }

  /** Whoever locks the till finds the drawing again, and what is on its way to the server is not lost either. */
  async canLeave(): Promise<boolean> {
    // A running save tells its own result later, and without a logged-in person the draft on the
    // device waits for the next one.
    if (this.saving() || !this.auth.currentPersonnel()) return true;
    const mayLeave = await this.mayLose('FLOOR_PLAN.EDITOR.LEAVE_CONFIRM', 'FLOOR_PLAN.EDITOR.LEAVE');
    // Whoever agreed to lose the drawing should not find it again. If the room never opened,
    // nothing was asked, and a draft on the device has to stay.
    if (mayLeave && this.isOpen()) keepDraft(this.saloonId(), null);
    return mayLeave;
  }

  importLegacy(): void {
    const layout = this.older();
    if (!layout) return;
    // New desks exist only in this draft and leave it with the tables that are replaced.
    const desks = new Set([...this.drawing.desksById().keys()].filter((id) => !isNewDesk(id)));
    const { tables, objects } = importLegacyLayout(layout, desks, () => this.adding.newId('e'));
    // One change, so that one undo takes back the whole import. Walls and texts drawn so far are
    // replaced as well.
    this.drawing.mutate((draft) => withRoomForAll({ ...withTables(draft, tables), objects }));
    this.older.set(null);
    this.toasts.success(
      this.translations.text('FLOOR_PLAN.EDITOR.LEGACY_IMPORTED', { count: tables.length }),
    );
  }

  dismissLegacy(): void {
    this.older.set(null);
  }

  /** Nobody waits for them to draw. */
  private async readOtherRooms(saloonId: string): Promise<void> {
    const rooms = await this.saloons.peekOtherRooms(saloonId);
    if (saloonId !== this.saloonId()) return;
    this.drawing.namesElsewhere.set(rooms.flatMap(({ desks }) => desks.map(({ name }) => name)));
  }

  /** Somebody may have opened one since it was taken off the plan, and have its first order in the hand. */
  private async areFree(deskIds: readonly string[]): Promise<boolean> {
    // Read afresh, because the desks in the drawing are as old as the last load. A failure is not
    // caught here, which makes save() stop.
    const room = await this.plans.loadRoom(this.saloonId());
    const desks = room?.desks.filter(({ _id }) => deskIds.includes(_id)) ?? [];
    return this.contests.areFree(desks);
  }

  /**
   * The first signal is for the screen and for save() itself, the second keeps the drawing from
   * being changed. Both have to be released together.
   */
  private hold(isHeld: boolean): void {
    this.savingNow.set(isHeld);
    this.drawing.isHeld.set(isHeld);
  }

  private async reload(): Promise<void> {
    // Has to come first, or load() would find the draft and lay it over the plan again.
    keepDraft(this.saloonId(), null);
    await this.load();
  }

  private applyServerPlan(plan: FloorPlan | null, desks: readonly Desk[]): void {
    this.drawing.roomDesks.set(desks);
    this.drawing.restart(draftOf(plan));
  }

  private async mayLose(question: string, answer: string): Promise<boolean> {
    // True means that nothing would be lost or that the person agreed.
    if (!this.isOpen() || !this.drawing.isDirty()) return true;
    const [title, confirm] = [this.translations.text(question), this.translations.text(answer)];
    return this.confirm.ask({ title, confirm, danger: true });
  }

  private tellSaved(version: number, skipped: number): void {
    const saved = this.translations.text('FLOOR_PLAN.EDITOR.SAVED', { version });
    if (!skipped) return this.toasts.success(saved);
    const left = this.translations.text('FLOOR_PLAN.EDITOR.SKIPPED_DESKS', { count: skipped });
    this.toasts.success(`${saved} ${left}`);
  }

  /** What the saved plan says of the desks when the room itself does not come: its tables keep their names. */
  private desksAfter(draft: FloorDraft, plan: FloorPlan): Desk[] {
    // Matched by the id of the table, which outlives the save, while the temporary id of a new
    // desk is replaced. If table e1 was drawn with a new desk, the saved e1 carries the real id,
    // and the name comes from the draft. Tables of older desks find no name here and come from the
    // room.
    const drawn = new Map(draft.tables.map(({ id, desk_id }) => [id, draft.newDesks[desk_id]]));
    const made = plan.tables.flatMap(({ id, desk_id }) =>
      drawn.get(id) ? (readDesk({ _id: desk_id, name: drawn.get(id) }) ?? []) : [],
    );
    const kept = this.drawing.roomDesks().filter(({ _id }) => !draft.deletedDesks.includes(_id));
    return [...kept, ...made];
  }

  private handleSaveError(error: unknown): void {
    // Any other error has an empty code and gets the general text.
    const { code, data } = error instanceof FloorPlanError ? error : { code: '', data: null };
    // A conflict without a version becomes 0, which still counts, since only null means none. Once
    // the service is gone nobody can be asked, so a message has to do.
    if (code === 'FLOOR_PLAN_VERSION_CONFLICT' && !this.isGone)
      this.conflict.set(numberOf(data?.['current_version']) ?? 0);
    else this.toasts.error(this.reasonOf(code, data));
    // A refusal tells that the room has changed; the next try knows its desks.
    if (code && code !== 'FLOOR_PLAN_SAVE_FAILED') void this.readDesksAgain();
  }

  private async readDesksAgain(): Promise<void> {
    const saloonId = this.saloonId();
    const room = await this.plans.loadRoom(saloonId).catch(() => null);
    // During a save the desks are left alone, because the save sets them itself at its end.
    if (room && saloonId === this.saloonId() && !this.saving()) this.drawing.roomDesks.set(room.desks);
  }

  private reasonOf(code: string, data: FloorPlanError['data']): string {
    const say = (reason: string, names?: unknown) =>
      this.translations.text(`FLOOR_PLAN.ERRORS.${reason}`, { names: listOf(names).map(textOf).join(', ') });
    const detail = textOf(data?.['reason']);
    switch (code) {
      case 'FLOOR_PLAN_DESK_NAME_TAKEN':
        return say('DESK_NAME_TAKEN', data?.['names']);
      case 'FLOOR_PLAN_DESK_HAS_OPEN_CHECK':
        return say('DESK_HAS_OPEN_CHECK', data?.['desks']);
      case 'FLOOR_PLAN_DESK_NOT_IN_ROOM':
        return say('DESK_NOT_IN_ROOM');
      case 'FLOOR_PLAN_INVALID':
        return detail ? `${say('INVALID')} (${detail})` : say('INVALID');
      case 'FLOOR_PLAN_VERSION_CONFLICT':
        return this.translations.text('FLOOR_PLAN.CONFLICT.TITLE');
    }
    // What is neither empty nor one of these codes is taken for a sentence of the server and shown
    // unchanged.
    const isOurs = !code || code.startsWith('FLOOR_PLAN_') || code === 'SOMETHING_WENT_WRONG';
    return isOurs ? say('SAVE_FAILED') : code;
  }
}
