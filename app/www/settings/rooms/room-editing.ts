import { Injectable, inject, signal } from '@angular/core';
import { Desk } from '../../checks/desk';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { Translations } from '../../core/languages/translations';
import { NoAnswer } from '../../core/requests/server-calls';
import { Toasts } from '../../core/toasts/toasts';
import { ConfirmService } from '../../shell/window/confirm.service';
import { DeskContests } from '../../tables/desks/desk-contests';
import { TableService } from '../../tables/desks/table.service';
import { Saloon, SaloonWithDesks } from '../../tables/saloons/saloon';
import { SaloonChangesService } from '../../tables/saloons/saloon-changes.service';
import { SaloonService } from '../../tables/saloons/saloon.service';
import { hasCheck, isOccupied } from './room-rules';

/** What is gone is said here. */
const quietly = { silent: true };

/**
 * Makes, renames and deletes rooms and their desks. Before something that stands already is changed, the server is asked how
 * it is by now: another till may have deleted it, or seated guests.
 */
@Injectable()
export class RoomEditing {
  private readonly changes = inject(SaloonChangesService);
  private readonly confirm = inject(ConfirmService);
  private readonly contests = inject(DeskContests);
  private readonly saloons = inject(SaloonService);
  private readonly tables = inject(TableService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly savingSaloon = signal(false);
  private readonly savingDesk = signal(false);
  readonly isSavingSaloon = this.savingSaloon.asReadonly();
  readonly isSavingDesk = this.savingDesk.asReadonly();

  /** Answers whether the window has done its work; `edited` is null for a new room. */
  saveSaloon(edited: Saloon | null, name: string): Promise<boolean> {
    return this.work(this.savingSaloon, async () => {
      if (!name) return this.refuse('SETTINGS.TABLE_SALOON_PAGE.SALOON_NAME_REQUIRED');
      const others = this.saloons.saloons().filter(({ _id }) => _id !== edited?._id);
      const isIt = (saloon: Saloon) => saloon.name === name && !others.some(({ _id }) => _id === saloon._id);
      const hasArrived = async () => (await this.saloons.fetchSaloons({ silent: true })).some(isIt);
      if (edited && !(await this.newest(edited._id))) return true;
      await this.changes.saveSaloon({ _id: edited?._id, name }, afterSilence(hasArrived));
      await this.reload();
      const made = !edited && this.saloons.saloons().find(isIt);
      if (made) this.saloons.selectSaloon(made);
      return true;
    });
  }

  async removeSaloon(saloon: Saloon): Promise<void> {
    await this.work(this.savingSaloon, async () => {
      const mayGo = () => this.isEmptySaloon(saloon._id);
      if (!(await this.isSure('SALOON_DELETE_CONFIRM', saloon.name, mayGo))) return;
      const hasArrived = async () => !(await this.saloons.peekSaloon(saloon._id, quietly));
      await this.changes.removeSaloon(saloon, afterSilence(hasArrived));
      await this.reload();
    });
  }

  saveDesk(edited: Desk | null, saloonId: string, name: string): Promise<boolean> {
    return this.work(this.savingDesk, async () => {
      if (!saloonId) return this.refuse('SETTINGS.TABLE_SALOON_PAGE.SALOON_REQUIRED');
      if (!name) return this.refuse('SETTINGS.TABLE_SALOON_PAGE.DESK_NAME_REQUIRED');
      const now = await this.newest(saloonId);
      if (!now) return true;
      if (edited && !now.desks.some(({ _id }) => _id === edited._id)) return this.sayDeskIsGone();
      const others = now.desks.filter(({ _id }) => _id !== edited?._id);
      const hasArrived = async () =>
        !!(await this.saloons.peekSaloon(saloonId, quietly))?.desks.some(
          (desk) => desk.name === name && !others.some(({ _id }) => _id === desk._id),
        );
      const desk = { _id: edited?._id, saloon_id: saloonId, name };
      await this.changes.saveDesk(desk, afterSilence(hasArrived));
      if (edited?.name !== name) void this.tellOfNamesake(saloonId, name);
      await this.reload(saloonId);
      return true;
    });
  }

  async removeDesk({ _id, name, room_id }: Desk): Promise<void> {
    await this.work(this.savingDesk, async () => {
      if (!(await this.isSure('DESK_DELETE_CONFIRM', name, () => this.isEmptyDesk(_id)))) return;
      const hasArrived = afterSilence(async () => !(await this.tables.getTable(_id, quietly)));
      await this.changes.removeDesk({ _id, saloon_id: room_id }, { hasArrived });
      await this.reload(room_id);
    });
  }

  /** Dishes go to the wrong guests where two tables have one name: it is all that stands on a ticket. */
  private async tellOfNamesake(saloonId: string, name: string): Promise<void> {
    const isNamesake = (desk: Desk) => foldTurkish(desk.name) === foldTurkish(name);
    const room = (await this.saloons.peekOtherRooms(saloonId)).find(({ desks }) => desks.some(isNamesake));
    const words = { name, room: room?.name ?? '' };
    if (room) this.toasts.warning(this.translations.text('TABLES.NAME_ELSEWHERE', words));
  }

  private async isEmptySaloon(saloonId: string): Promise<boolean> {
    const saloon = await this.newest(saloonId);
    if (!saloon) return false;
    // A room may bring only the totals of its checks; a desk that owes nothing may still have one.
    const read = async (desk: Desk) => (await this.tables.getTable(desk._id, quietly)) ?? desk;
    const desks = await Promise.all(
      saloon.desks.map((desk) => (desk.adisyon.is_summary && hasCheck(desk) ? read(desk) : desk)),
    );
    if (desks.some((desk) => isOccupied(desk, saloon)))
      return this.refuse('SETTINGS.TABLE_SALOON_PAGE.SALOON_DELETE_NEEDS_EMPTY');
    return this.contests.areFree(desks);
  }

  private async isEmptyDesk(deskId: string): Promise<boolean> {
    const desk = await this.tables.getTable(deskId, quietly);
    if (!desk) return !this.sayDeskIsGone();
    if (hasCheck(desk)) return this.refuse('SETTINGS.TABLE_SALOON_PAGE.OCCUPIED_DESK_DELETE');
    return this.contests.areFree([desk]);
  }

  /** Null, and the person has been told, when another till has deleted it. */
  private async newest(saloonId: string): Promise<SaloonWithDesks | null> {
    const saloon = await this.saloons.peekSaloon(saloonId, quietly);
    if (saloon) return saloon;
    this.refuse('SETTINGS.TABLE_SALOON_PAGE.SALOON_GONE');
    await this.reload();
    return null;
  }

  /** Also for tills that are cut off from the server's events. The saloons say themselves what could not be read. */
  private async reload(saloonId = this.saloons.selectedSaloonId()): Promise<void> {
    try {
      const saloons = await this.saloons.fetchSaloons();
      if (saloons.some(({ _id }) => _id === saloonId)) await this.saloons.fetchSaloon(saloonId);
    } catch {
      // What was changed stands all the same.
    }
  }

  /** False when it failed, which the person has been told. */
  private async work<T>(running: typeof this.savingDesk, act: () => Promise<T>): Promise<T | false> {
    if (running()) return false;
    running.set(true);
    try {
      return await act();
    } catch {
      return false;
    } finally {
      running.set(false);
    }
  }

  /** Guests may sit down while the person thinks about it. */
  private async isSure(question: string, name: string, mayGo: () => Promise<boolean>): Promise<boolean> {
    const asked = {
      title: this.translations.text(`SETTINGS.TABLE_SALOON_PAGE.${question}`, { name: name || '-' }),
      confirm: this.translations.text('COMMON.DELETE'),
      danger: true,
    };
    return (await mayGo()) && (await this.confirm.ask(asked)) && (await mayGo());
  }

  private sayDeskIsGone(): true {
    this.refuse('SETTINGS.TABLE_SALOON_PAGE.DESK_GONE');
    void this.reload();
    return true;
  }

  private refuse(text: string): false {
    this.toasts.error(this.translations.text(text), { id: text });
    return false;
  }
}

/** Only a lost answer leaves it open whether it was done. */
const afterSilence = (hasArrived: () => Promise<boolean>) => async (failure: unknown) =>
  failure instanceof NoAnswer && (await hasArrived());
