import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { TextParams, Translations } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { Retries, askAgain } from '../../core/requests/retries';
import { NoAnswer, Refusal } from '../../core/requests/server-calls';
import { AuthService } from '../../core/session/auth.service';
import { Personnel } from '../../core/session/session-records';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { mergeWithDefaults } from './member-rights';
import {
  MemberProblem,
  NEEDED_TO_GIVE_RIGHTS,
  holds,
  isLastToGiveRights,
  isSameName,
  problemWith,
} from './staff-rules';

const ownToast = { ownToast: true };
/** Only the newest refusal counts. */
const REFUSAL = 'staff-refusal';

/**
 * Saves and removes the staff member of one window. The server knows members by their names alone, so a new name takes two
 * requests: one adds the member under it, the other removes the old record. Where the server refuses two records of one
 * person, the old one has to go first.
 */
@Injectable()
export class MemberSaving {
  private readonly auth = inject(AuthService);
  private readonly channel = inject(GlobalSocketHandler);
  private readonly failures = inject(FailureToasts);
  private readonly retries = inject(Retries);
  private readonly settings = inject(RestSettingsService);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);

  private readonly running = signal(false);
  readonly isRunning = this.running.asReadonly();
  private readonly wrong = signal<MemberProblem['field'] | null>(null);
  /** What kept the last try from being sent. */
  readonly invalid = this.wrong.asReadonly();

  /** Stands under no name on the server, since neither the new one nor the old one was taken. */
  private removed: Personnel | null = null;
  /** Stands on the server since the last save, though its PIN belongs to somebody else too. */
  private made: Personnel | null = null;
  /** Were sent, and nobody answered. */
  private inDoubt: readonly Personnel[] = [];

  constructor() {
    // Whoever gives up a new name meanwhile keeps the old one.
    inject(DestroyRef).onDestroy(() => {
      if (this.removed) void this.retries.untilDone(() => this.bringBack());
    });
  }

  /** Whoever types there again need not be told any more. */
  mend(field: MemberProblem['field']): void {
    if (this.wrong() !== field) return;
    this.wrong.set(null);
    this.toasts.dismiss(REFUSAL);
  }

  /**
   * Lays what was changed in the window over the member as the server has it now; `opened` is null for a new one. Answers
   * whether the window has done its work.
   */
  save(opened: Personnel | null, changes: Partial<Personnel>): Promise<boolean> {
    return this.work('SETTINGS.PERSONNEL.SAVE_FAILED', async () => {
      const staff = await this.newestStaff();
      const own = this.recordsOf(opened, staff);
      const before = own[0] ?? this.removed;
      if (opened && !before) return this.isGone();

      const nameBefore = this.made?.email ?? opened?.email;
      const name = opened && { email: opened.email };
      const record = mergeWithDefaults({ pass: '', cebinden: '', ...before, ...name, ...changes });
      record.email = record.email.trim();
      // Most members have one name for everything.
      if (before && before.name === before.email) record.name = record.email;
      const others = staff.filter((member) => !own.includes(member));
      const problem = problemWith(record, others, before);
      this.wrong.set(problem?.field ?? null);
      if (problem) return this.refuse(problem.text);
      if (isLastToGiveRights(others, before, record)) return this.refuseLast();

      const renamed = own.filter(({ email }) => email !== record.email);
      if (!renamed.length || !(await this.putBeside(record, renamed))) {
        // Known before it happens: its answer may get lost.
        if (renamed.length === own.length) this.removed = before;
        for (const member of renamed) await this.remove(member);
        await this.put(record);
      }
      this.removed = null;
      this.inDoubt = [];
      const shown = staff.filter((member) => member === before || others.includes(member));
      this.show(
        own.length ? shown.map((member) => (member === before ? record : member)) : [...shown, record],
      );
      if (nameBefore) this.auth.refreshCurrentPersonnelIfMatch(record, nameBefore);
      if (!(await this.hasOthersPin(record))) return true;
      this.made = record;
      this.wrong.set('pass');
      return this.refuse('SETTINGS.PERSONNEL.MODAL.PIN_TAKEN_MEANWHILE');
    });
  }

  delete(opened: Personnel): Promise<boolean> {
    return this.work('SETTINGS.PERSONNEL.REMOVE_FAILED', async () => {
      if (isSameName(opened.email, this.auth.currentPersonnel()?.email))
        return this.refuse('SETTINGS.PERSONNEL.CANNOT_DELETE_SELF');
      const staff = await this.newestStaff();
      const own = this.recordsOf(opened, staff);
      const others = staff.filter((member) => !own.includes(member));
      if (isLastToGiveRights(others, own[0])) return this.refuseLast();
      for (const member of own) await this.remove(member);
      this.removed = null;
      this.show(others);
      return true;
    });
  }

  /** Puts a record under its new name beside those of before, and removes them when the server shows both. */
  private async putBeside(record: Personnel, before: readonly Personnel[]): Promise<boolean> {
    try {
      await this.put(record);
    } catch (error) {
      if (error instanceof Refusal) return false;
      throw error;
    }
    const staff = await this.newestStaff();
    if (!staff.some((member) => holds(member, record))) throw new NoAnswer();
    const isThere = ({ email }: Personnel) => staff.some((member) => member.email === email);
    for (const member of before.filter(isThere)) await this.remove(member);
    return true;
  }

  /** A new name that seemed lost may have been taken after all: the member then stands under it, or under both. */
  private recordsOf(opened: Personnel | null, staff: readonly Personnel[]): Personnel[] {
    const names = [opened?.email, this.made?.email];
    return staff.filter((member) => names.includes(member.email) || this.wasInDoubt(member));
  }

  /** Somebody may have been given the same PIN elsewhere in the same moment: the till would open for the first of them. */
  private async hasOthersPin(record: Personnel): Promise<boolean> {
    const staff = await askAgain(() => this.newestStaff()).catch(() => []);
    const others = staff.filter(({ email }) => !isSameName(email, record.email));
    return problemWith(record, others, record) !== null;
  }

  private wasInDoubt(member: Personnel): boolean {
    return this.inDoubt.some((sent) => holds(member, sent));
  }

  private async put(record: Personnel): Promise<void> {
    const before = this.inDoubt;
    this.inDoubt = [...before, record];
    try {
      await this.sure(this.settings.savePersonnel(record, ownToast), (staff) =>
        staff.some((member) => holds(member, record)),
      );
    } catch (error) {
      // This one was not taken; that says nothing about an earlier one.
      if (!(error instanceof NoAnswer)) this.inDoubt = before;
      // Where this fails too, the next try goes on from here; the person is told anyway.
      await this.bringBack().catch(() => undefined);
      throw error;
    }
  }

  /** Nobody loses the way into the till because a new name was not taken. */
  private async bringBack(): Promise<void> {
    const { removed, inDoubt } = this;
    if (!removed) return;
    const isTaken = !!inDoubt.length && (await this.newestStaff()).some((member) => this.wasInDoubt(member));
    if (!isTaken) await this.settings.savePersonnel(removed, ownToast);
    this.removed = null;
  }

  private async remove({ email }: Personnel): Promise<void> {
    try {
      await this.sure(this.settings.removePersonnel(email, ownToast), (staff) =>
        staff.every((member) => member.email !== email),
      );
    } catch (error) {
      if (error instanceof Refusal) this.removed = null;
      throw error;
    }
  }

  /** A lost answer is no failure when the server's list shows that it has happened. */
  private async sure(
    write: Promise<void>,
    hasHappened: (staff: readonly Personnel[]) => boolean,
  ): Promise<void> {
    try {
      await write;
    } catch (error) {
      if (!(error instanceof NoAnswer)) throw error;
      if (!(await this.newestStaff().then(hasHappened, () => false))) throw error;
      this.channel.notifyRestSettingsUpdated();
    }
  }

  /** With their PINs, which no device keeps. */
  private async newestStaff(): Promise<readonly Personnel[]> {
    return (await this.auth.refreshCurrentUser()).rest?.personels ?? [];
  }

  private show(staff: Personnel[]): void {
    this.auth.syncPersonelsInCurrentUser(staff);
    // Somebody else may have changed another member meanwhile.
    void this.auth.refreshCurrentUser().catch(() => undefined);
  }

  private async work(failed: string, act: () => Promise<boolean>): Promise<boolean> {
    if (this.running()) return false;
    this.running.set(true);
    try {
      return await act();
    } catch (error) {
      this.failures.explain(failed, error);
      return false;
    } finally {
      this.running.set(false);
    }
  }

  private isGone(): true {
    this.refuse('SETTINGS.PERSONNEL.GONE');
    return true;
  }

  private refuseLast(): false {
    const [first, second] = NEEDED_TO_GIVE_RIGHTS.map((right) =>
      this.translations.text(`SETTINGS.PERSONNEL.PERMISSIONS.${right.toUpperCase()}`),
    );
    return this.refuse('SETTINGS.PERSONNEL.LAST_WITH_RIGHTS', { first, second });
  }

  private refuse(text: string, params?: TextParams): false {
    this.toasts.error(this.translations.text(text, params), { id: REFUSAL });
    return false;
  }
}
