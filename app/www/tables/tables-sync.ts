import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { PrimarySocketService } from '../core/channels/primary-socket.service';
import { isDemoId } from '../core/demo/demo-mode';
import { isSet, numberOf, recordOf, textOf } from '../core/records/server-record';
import { Retries } from '../core/requests/retries';
import { silently } from '../core/requests/server-calls';
import { SessionStore } from '../core/session/session-stores';
import { thisWindow } from '../core/session/window-life';
import { RepeatedTask } from '../core/time/repeated-task';
import { SampleFloor } from '../shell/themes/studio/sample-floor';
import { DeskStatus, deskIdOf } from '../checks/desk';
import { pauseFor } from '../core/requests/pause-for';
import { DeskContests } from './desks/desk-contests';
import { holdsLines } from './desks/desk-farewell';
import { DeskLockService } from './desks/desk-lock.service';
import { DeskNews } from './desks/desk-news';
import { TableService } from './desks/table.service';
import { FloorPlanService } from './floor/floor-plan.service';
import { LiveDesks } from './saloons/live-desks';
import { SaloonService } from './saloons/saloon.service';

/** More changed desks than this are read at once, with their saloon. */
const SINGLE_READS = 3;
/** On a busy evening desks change many times a second, and every till hears of each change. */
const PAUSE_MS = 250;
/** Some networks let every request through, and no channel. */
const UNHEARD_MS = 20_000;

/** Keeps the saloons and desks of this till in step with the session and with what others do. */
@Injectable({ providedIn: 'root' })
export class TablesSync implements SessionStore, SampleFloor {
  private readonly saloons = inject(SaloonService);
  private readonly floorPlans = inject(FloorPlanService);
  private readonly live = inject(LiveDesks);
  private readonly tables = inject(TableService);
  private readonly locks = inject(DeskLockService);
  private readonly contests = inject(DeskContests);
  private readonly news = inject(DeskNews);
  private readonly retries = inject(Retries);
  private readonly socket = inject(PrimarySocketService);
  private readonly router = inject(Router);

  /** The desks to be read again, with their saloons as far as the notices name them. */
  private readonly changed = new Map<string, string>();
  private isReading = false;
  private readonly lookout = new RepeatedTask(UNHEARD_MS, () => this.lookWhileDeaf());

  signingIn(): void {
    this.saloons.resetState();
    this.tables.clearSelectedTable();
  }

  unlocked(): void {
    this.saloons.fetchSaloons().catch(() => undefined); // The person has been told.
    this.lookout.start();
  }

  signingOut(): Promise<void> {
    return this.locks.giveBackAll();
  }

  sessionEnded(): void {
    this.lookout.stop();
    this.locks.stop();
    this.floorPlans.forget();
    this.signingIn();
  }

  async connected(): Promise<void> {
    this.retries.networkIsBack();
    // Another till may have taken the open desk meanwhile, unheard.
    void this.contests.settle();
    this.news.tellAgain();
    await Promise.all([
      this.saloons.refreshSelectedSaloonSilently(),
      this.floorPlans.catchUp(this.saloons.selectedSaloonId()),
    ]);
  }

  /** The channel may take a minute to notice that it was cut. */
  backOnline(): void {
    void this.connected();
  }

  /** Something on a desk has changed; the notice names the desk at most. */
  async deskUpdated(notice: unknown): Promise<void> {
    this.changed.set(deskIdOf(notice), textOf(recordOf(notice)?.['saloon_id']));
    if (this.isReading) return;
    this.isReading = true;
    while (this.changed.size) {
      const desks = new Map(this.changed);
      this.changed.clear();
      await this.retries.untilDone(() => this.readAgain(desks));
      await pauseFor(PAUSE_MS);
    }
    this.isReading = false;
  }

  /** Another till has opened a desk or let go of it. */
  async deskStatusChanged(notice: unknown): Promise<void> {
    const record = recordOf(notice);
    const status = numberOf(record?.['status']);
    const deskId = deskIdOf(notice);
    const till = textOf(record?.['till']);
    if (!deskId || status === null || till === thisWindow) return;
    // Who has a desk names itself: this is the question of somebody who may not have heard that it is free.
    const isAsked = status === DeskStatus.held && !till;
    if (isAsked && this.locks.answer(deskId)) return;
    const locked_by = status === DeskStatus.held ? textOf(record?.['locked_by']) : '';
    const since = numberOf(record?.['since']) ?? 0;
    this.locks.heard(deskId, { status, locked_by }, { till, since, isPaying: isSet(record?.['is_paying']) });
    const before = this.live.find(deskId);
    this.live.setStatus(deskId, status, locked_by);
    if (this.tables.getSelectedTable()?._id === deskId) {
      if (!this.live.isShown(deskId)) void this.saloons.refreshSaloonsSilently();
      return this.contests.settle();
    }
    const desk = this.live.find(deskId);
    // It was told to be free by somebody who had not heard of its newest order.
    const isUnknown = status > DeskStatus.held && !!desk && !holdsLines(desk);
    // Whoever had it has given it back unheard, and may have emptied it.
    const hasChangedHands =
      status === DeskStatus.held && before?.status === status && before.locked_by !== locked_by;
    // One that is not shown counts among the taken ones of its own saloon.
    if (!desk || isUnknown || hasChangedHands || isAsked) await this.deskUpdated(notice);
  }

  /** The drawing of a room was saved, perhaps with desks that came or went. */
  async floorPlanUpdated(notice: unknown): Promise<void> {
    const desksChanged = recordOf(notice)?.['desks_changed'] && this.saloonsChanged();
    await Promise.all([this.floorPlans.handleRemoteUpdate(notice), desksChanged]);
  }

  saloonsChanged(): Promise<void> {
    return this.saloons.refreshSelectedSaloonSilently();
  }

  async leaveSampleDesk(): Promise<void> {
    if (!isDemoId(this.tables.getSelectedTable()?._id)) return;
    await this.router.navigateByUrl('/orders/table');
    this.tables.clearSelectedTable();
  }

  async reloadRooms(): Promise<void> {
    this.saloons.resetState();
    await this.saloons.fetchSaloons({ silent: true }).catch(() => undefined); // The screen asks again.
  }

  /** Nobody tells this till what others do. */
  private lookWhileDeaf(): void {
    if (this.socket.connected()) return;
    void this.contests.settle();
    void this.saloons.refreshDesksSilently();
  }

  /** The desks of other saloons only change the counts in the list. */
  private async readAgain(desks: ReadonlyMap<string, string>): Promise<void> {
    const shown = [...desks.keys()].filter((deskId) => this.live.find(deskId));
    // Of a saloon that is just being opened the answer may be older than this change.
    const mayBeHere = (saloonId: string) =>
      saloonId ? saloonId === this.saloons.selectedSaloonId() : this.saloons.saloonSelectionLoading();
    const isNewHere = [...desks].some(
      ([deskId, saloonId]) => !deskId || (!shown.includes(deskId) && mayBeHere(saloonId)),
    );
    const isFew = shown.length <= SINGLE_READS && !isNewHere;
    const read = isFew ? await Promise.all(shown.map((id) => this.tables.getTable(id, silently))) : [null];
    const openDesk = this.tables.getSelectedTable()?._id;
    if (read.includes(null) && openDesk && desks.has(openDesk)) void this.contests.settle();
    // Another saloon may have been chosen meanwhile.
    const areShown = [...desks.keys()].every((deskId) => this.live.isShown(deskId));
    if (read.includes(null) || !areShown) void this.saloons.recountSaloons();
    if (read.includes(null)) await this.saloons.refreshDesksSilently();
  }
}
