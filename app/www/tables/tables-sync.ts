import { Injectable, inject } from '@angular/core';
import { Router } from '@angular/router';
import { isDemoId } from '../core/demo/demo-mode';
import { firstPresent, numberOf, recordOf, textOf } from '../core/records/server-record';
import { SessionStore } from '../core/session/session-stores';
import { SampleFloor } from '../shell/themes/studio/sample-floor';
import { DeskStatus } from '../checks/desk';
import { DeskStatusWrites } from './desks/desk-status-writes';
import { TableService } from './desks/table.service';
import { LiveDesks } from './saloons/live-desks';
import { SaloonService } from './saloons/saloon.service';

/** More changed desks than this are read at once, with their saloon. */
const SINGLE_READS = 3;
/** On a busy evening desks change many times a second, and every till hears of each change. */
const PAUSE_MS = 250;

/** Keeps the saloons and desks of this till in step with the session and with what others do. */
@Injectable({ providedIn: 'root' })
export class TablesSync implements SessionStore, SampleFloor {
  private readonly saloons = inject(SaloonService);
  private readonly live = inject(LiveDesks);
  private readonly tables = inject(TableService);
  private readonly writes = inject(DeskStatusWrites);
  private readonly router = inject(Router);

  private readonly changed = new Set<string>();
  private isReading = false;

  signingIn(): void {
    this.saloons.resetState();
    this.tables.clearSelectedTable();
  }

  unlocked(): void {
    this.saloons.fetchSaloons().catch(() => undefined); // The person has been told.
  }

  sessionEnded(): void {
    this.signingIn();
  }

  async connected(): Promise<void> {
    await Promise.all([this.saloons.refreshSelectedSaloonSilently(), this.writes.catchUp()]);
  }

  /** The channel may take a minute to notice that it was cut. */
  backOnline(): void {
    void this.connected();
  }

  /** Something on a desk has changed; the notice names the desk at most. */
  async deskUpdated(notice: unknown): Promise<void> {
    this.changed.add(deskIdOf(notice));
    if (this.isReading) return;
    this.isReading = true;
    while (this.changed.size) {
      const deskIds = [...this.changed];
      this.changed.clear();
      await this.readAgain(deskIds);
      await new Promise((done) => setTimeout(done, PAUSE_MS));
    }
    this.isReading = false;
  }

  /** Another till has opened a desk or let go of it. */
  deskStatusChanged(notice: unknown): void {
    const record = recordOf(notice);
    const status = numberOf(record?.['status']);
    const deskId = deskIdOf(notice);
    if (!deskId || status === null) return;
    this.live.setStatus(deskId, status, status === DeskStatus.held ? textOf(record?.['locked_by']) : '');
  }

  /** The drawing of a room was saved, perhaps with desks that came or went. */
  async floorPlanUpdated(notice: unknown): Promise<void> {
    if (recordOf(notice)?.['desks_changed']) await this.saloonsChanged();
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
    await this.saloons.refreshSaloonsSilently();
  }

  /** A desk that is not on the screen may be new in its saloon, and changes the counts of another one. */
  private async readAgain(deskIds: string[]): Promise<void> {
    const isFew = deskIds.length <= SINGLE_READS && deskIds.every((deskId) => this.live.find(deskId));
    const read = (deskId: string) => this.tables.getTable(deskId, { silent: true }).catch(() => null);
    const desks = isFew ? await Promise.all(deskIds.map(read)) : [null];
    if (desks.includes(null)) await this.saloons.refreshSelectedSaloonSilently();
  }
}

/** Some events are the desk's id alone. */
function deskIdOf(notice: unknown): string {
  const record = recordOf(notice);
  return textOf(record ? firstPresent(record, 'desk_id', 'deskId', '_id') : notice);
}
