import { Injectable, inject, signal } from '@angular/core';
import { ServerRecord, listOf, numberOf, recordOf, textOf } from '../../core/records/server-record';
import { environment } from '../../core/requests/environment';
import { isNoInWords } from '../../core/requests/real-no';
import { Retries } from '../../core/requests/retries';
import { LONG_WAIT_MS, ServerCalls, silently } from '../../core/requests/server-calls';
import { failureOf, orNone } from '../../core/requests/server-failures';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { DeviceRecord } from '../../core/storage/device-record';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { SaloonWithDesks } from '../saloons/saloon';
import { SaloonService } from '../saloons/saloon.service';
import { sharedRun } from '../saloons/shared-run';
import { FloorPlan, readFloorPlan } from './floor-plan';
import { FloorPlanSettings, FloorViewMode, readFloorPlanSettings, readViewMode } from './floor-settings';
import { continued, hasArrived } from './lost-saves';

const VIEW_BY_SALOON_KEY = 'kavro.tables.view_by_saloon';
const ROTATE_PORTRAIT_KEY = 'kavro.floor.rotate_portrait';

export interface FloorPlanSummary {
  /** The saloon. */
  room_id: string;
  table_count: number;
  version: number;
}

export interface FloorPlanSave {
  saloonId: string;
  /** The version that was read last: the server replaces no other one. */
  baseVersion: number;
  plan: Pick<FloorPlan, 'width' | 'height' | 'grid' | 'tables' | 'objects'>;
  /** To be made with the plan; its tables name them by their `temp_id`. */
  newDesks?: readonly { temp_id: string; name: string }[];
  /** The ids of desks to be deleted with it. */
  deleteDesks?: readonly string[];
}

export interface FloorPlanSaved {
  plan: FloorPlan;
  /** The desks that are still there, since somebody has ordered at them meanwhile. */
  skipped_desks: readonly unknown[];
}

/** Why a plan was not saved: the server's code, or its own words, or "FLOOR_PLAN_SAVE_FAILED". */
export class FloorPlanError extends Error {
  override readonly name = 'FloorPlanError';

  constructor(
    readonly code: string,
    readonly data: ServerRecord | null,
    cause?: unknown,
  ) {
    super(code, { cause });
  }
}

/** The plans of the rooms. They are read when a room is first shown, and again when somebody has changed them. */
@Injectable({ providedIn: 'root' })
export class FloorPlanService {
  private readonly calls = inject(ServerCalls);
  private readonly storage = inject(TokenStorageService);
  private readonly saloons = inject(SaloonService);
  private readonly retries = inject(Retries);

  private readonly known = signal<ReadonlyMap<string, FloorPlan | null>>(new Map());
  private readonly counted = signal<readonly FloorPlanSummary[] | null>(null);
  private readonly loads = new Map<string, Promise<FloorPlan | null>>();
  /** By saloon: the last save whose answer got lost. */
  private readonly inDoubt = new Map<string, FloorPlanSave>();
  private readonly mayTurn = signal(readFromDevice(ROTATE_PORTRAIT_KEY) !== '0');
  private readonly views = new DeviceRecord<Record<string, unknown>>(VIEW_BY_SALOON_KEY, 'view');

  /** By saloon. Null for one that has no plan, nothing for one whose plan was never read. */
  readonly plans = this.known.asReadonly();
  /** Of the saloons that have a plan; null until the server has told. */
  readonly summary = this.counted.asReadonly();

  /** Asks the server once, unless forced. Whoever asks meanwhile gets the same answer. */
  async loadPlan(saloonId: string, { force = false } = {}): Promise<FloorPlan | null> {
    if (!saloonId) return null;
    const known = this.known().get(saloonId);
    if (known !== undefined && !force) return known;
    const running = this.loads.get(saloonId);
    if (running) return running;
    const load = this.readPlan(saloonId).finally(() => this.loads.delete(saloonId));
    this.loads.set(saloonId, load);
    return load;
  }

  /** The saloon of a plan that is being edited, with its desks. */
  loadRoom(saloonId: string): Promise<SaloonWithDesks | null> {
    return this.saloons.peekSaloon(saloonId, silently);
  }

  /** Until it comes, whoever shows it says nothing about a plan. */
  readonly loadSummary = sharedRun(() =>
    this.retries.untilDone(async () => {
      const rest_id = this.storage.getRestId();
      if (!rest_id) return;
      const reading = this.calls.get(environment.floor_plan_summary_url, { rest_id }, readSummary, silently);
      this.counted.set((await orNone(reading)) ?? []);
    }),
  );

  /** Fails as `FloorPlanError`, after which the plan was not saved as far as anybody can know. */
  async savePlan(save: FloorPlanSave): Promise<FloorPlanSaved> {
    const saved = await this.post(save).catch((error: unknown) => this.lookAfter(save, error));
    this.inDoubt.delete(save.saloonId);
    this.keep(save.saloonId, saved.plan);
    return saved;
  }

  /** Whether the saloon has no plan any more. */
  async removePlan(saloonId: string): Promise<boolean> {
    const body = { rest_id: this.calls.restId(), saloon_id: saloonId };
    const isRemoved = await this.calls
      .post(environment.floor_plan_remove_url, body, () => true, { ownToast: true })
      // Only the answer may have got lost.
      .catch(async () => !(await this.askForPlan(saloonId)));
    if (isRemoved) this.keep(saloonId, null);
    return isRemoved;
  }

  /** The server has told that a plan was saved or removed. */
  async handleRemoteUpdate(notice: unknown): Promise<void> {
    const saloonId = textOf(recordOf(notice)?.['saloon_id']);
    if (!saloonId) return;
    const version = numberOf(recordOf(notice)?.['version']) ?? 0;
    if (this.counted()) void this.loadSummary();
    // An answer that is on its way may tell of the plan as it was before.
    await this.loads.get(saloonId)?.catch(() => undefined);
    const known = this.known().get(saloonId);
    if (known !== undefined && (known?.version ?? 0) !== version) await this.refresh(saloonId);
  }

  /** After a time without news: the plan on the screen is read again, the others when they are shown. */
  async catchUp(saloonId: string): Promise<void> {
    const shown = this.known().get(saloonId);
    this.known.set(new Map(shown === undefined ? [] : [[saloonId, shown]]));
    if (shown !== undefined) await this.refresh(saloonId);
  }

  /** Another owner signs in. */
  forget(): void {
    this.known.set(new Map());
    this.counted.set(null);
    this.loads.clear();
  }

  getSettings(): FloorPlanSettings {
    return readFloorPlanSettings(this.storage.getRest()?.settings?.['floor_plan']);
  }

  /** What this device has shown of the saloon last; null when nobody has chosen. */
  getDeviceViewPreference(saloonId: string): FloorViewMode | null {
    return readViewMode(this.views.value()?.[saloonId]);
  }

  setDeviceViewPreference(saloonId: string, view: FloorViewMode): void {
    if (!saloonId) return;
    // Another window may have chosen for other rooms.
    this.views.follow({ key: VIEW_BY_SALOON_KEY });
    this.views.keep({ ...this.views.value(), [saloonId]: view });
  }

  /** Whether this device may turn a wide room on its side. */
  getRotatePortrait(): boolean {
    return this.mayTurn();
  }

  setRotatePortrait(mayTurn: boolean): void {
    this.mayTurn.set(mayTurn);
    keepOnDevice(ROTATE_PORTRAIT_KEY, mayTurn ? '1' : '0');
  }

  private async readPlan(saloonId: string): Promise<FloorPlan | null> {
    const { session } = this.storage;
    const plan = await this.askForPlan(saloonId);
    if (session === this.storage.session) this.keep(saloonId, plan);
    return plan;
  }

  private async askForPlan(saloonId: string): Promise<FloorPlan | null> {
    const params = { saloon_id: saloonId, rest_id: this.calls.restId() };
    return orNone(this.calls.get(environment.floor_plan_get_url, params, readFloorPlan, silently));
  }

  /** The one before stays on the screen meanwhile. */
  private async refresh(saloonId: string): Promise<void> {
    await this.retries.untilDone(() => this.loadPlan(saloonId, { force: true }));
  }

  private post({ saloonId, baseVersion, plan, ...save }: FloorPlanSave): Promise<FloorPlanSaved> {
    const { width, height, grid, tables, objects } = plan;
    const body = {
      rest_id: this.calls.restId(),
      saloon_id: saloonId,
      base_version: baseVersion,
      plan: { width, height, grid, tables, objects },
      new_desks: save.newDesks ?? [],
      delete_desks: save.deleteDesks ?? [],
      force: false,
      user: this.author(),
    };
    const options = { ...silently, waitMs: LONG_WAIT_MS };
    return this.calls.post(environment.floor_plan_save_url, body, readSaved, options);
  }

  /**
   * A plan whose answer got lost may have been saved all the same. Whoever then saved it once more would hear that
   * somebody else was faster, and would get its new desks twice.
   */
  private async lookAfter(save: FloorPlanSave, error: unknown): Promise<FloorPlanSaved> {
    const failure = failureOf(error);
    const { message: code, data } = failure;
    const isOvertaken = code === 'FLOOR_PLAN_VERSION_CONFLICT';
    const isNo = isNoInWords(failure);
    // Some refusals look like a busy server.
    const isLost = !isNo && !code.startsWith('FLOOR_PLAN_');
    const now = isOvertaken || isLost ? await this.askForPlan(save.saloonId).catch(() => null) : null;
    if (hasArrived(save, now)) return { plan: now, skipped_desks: [] };
    const earlier = this.inDoubt.get(save.saloonId);
    if (isOvertaken && earlier && hasArrived(earlier, now)) {
      this.inDoubt.delete(save.saloonId);
      return this.savePlan(continued(save, earlier, now));
    }
    if (isLost) this.inDoubt.set(save.saloonId, save);
    throw new FloorPlanError((!isLost && code) || 'FLOOR_PLAN_SAVE_FAILED', recordOf(data), error);
  }

  private author(): { id: string; name: string } {
    const [staff, owner] = [this.storage.getPersonnel(), this.storage.getUser()];
    const email = textOf((staff ?? owner)?.email);
    return {
      id: textOf((staff ?? owner)?.['_id']) || (staff ? email : ''),
      name: textOf((staff ?? owner)?.['name']) || email,
    };
  }

  private keep(saloonId: string, plan: FloorPlan | null): void {
    this.known.update((plans) => new Map(plans).set(saloonId, plan));
  }
}

function readSaved(data: unknown): FloorPlanSaved {
  const plan = readFloorPlan(recordOf(data)?.['plan']);
  if (!plan) throw new Error('The answer brings no plan');
  return { ...recordOf(data), plan, skipped_desks: listOf(recordOf(data)?.['skipped_desks']) };
}

const readSummary = (data: unknown): FloorPlanSummary[] =>
  listOf(data).map((entry) => ({
    room_id: textOf(recordOf(entry)?.['room_id']),
    table_count: numberOf(recordOf(entry)?.['table_count']) ?? 0,
    version: numberOf(recordOf(entry)?.['version']) ?? 0,
  }));
