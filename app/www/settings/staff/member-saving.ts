import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { GlobalSocketHandler } from '../../core/channels/global-socket-handler';
import { Translations } from '../../core/languages/translations';
import { FailureToasts } from '../../core/requests/failure-toasts';
import { NoAnswer } from '../../core/requests/server-calls';
import { AuthService } from '../../core/session/auth.service';
import { Personnel } from '../../core/session/session-records';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { Toasts } from '../../core/toasts/toasts';
import { Retries } from '../../tables/retries';
import { mergeWithDefaults } from './permissions';
import { MemberProblem, holds, isSameName, problemWith } from './staff-rules';

const ownToast = { ownToast: true };
/** Only the newest refusal counts. */
const REFUSAL = 'staff-refusal';

/**
 * Saves and removes the staff member of one window. The server knows members by their names alone, so a new name takes two
 * requests: one removes the member, the other brings it back.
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
  /** Was sent, and nobody answered. */
  private inDoubt: Personnel | null = null;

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
      const before =
        staff.find((member) => this.inDoubt && holds(member, this.inDoubt)) ??
        staff.find(({ email }) => email === opened?.email) ??
        this.removed;
      if (opened && !before) return this.isGone();

      const record = mergeWithDefaults({ pass: '', cebinden: '', ...before, ...changes });
      record.email = record.email.trim();
      // Most members have one name for everything.
      if (before && before.name === before.email) record.name = record.email;
      const others = staff.filter((member) => member !== before);
      const problem = problemWith(record, others, before);
      this.wrong.set(problem?.field ?? null);
      if (problem) return this.refuse(problem.text);

      if (before && before !== this.removed && before.email !== record.email) {
        await this.remove(before);
        this.removed = before;
      }
      await this.put(record);
      this.removed = null;
      this.show(before ? staff.map((member) => (member === before ? record : member)) : [...staff, record]);
      if (opened) this.auth.refreshCurrentPersonnelIfMatch(record, opened.email);
      return true;
    });
  }

  delete(opened: Personnel): Promise<boolean> {
    return this.work('SETTINGS.PERSONNEL.REMOVE_FAILED', async () => {
      if (isSameName(opened.email, this.auth.currentPersonnel()?.email))
        return this.refuse('SETTINGS.PERSONNEL.CANNOT_DELETE_SELF');
      const staff = await this.newestStaff();
      const member = staff.find(({ email }) => email === opened.email);
      if (!member) return true;
      await this.remove(member);
      this.show(staff.filter((each) => each !== member));
      return true;
    });
  }

  private async put(record: Personnel): Promise<void> {
    this.inDoubt = record;
    try {
      await this.sure(this.settings.savePersonnel(record, ownToast), (staff) =>
        staff.some((member) => holds(member, record)),
      );
    } catch (error) {
      if (!(error instanceof NoAnswer)) this.inDoubt = null;
      // Where this fails too, the next try goes on from here; the person is told anyway.
      await this.bringBack().catch(() => undefined);
      throw error;
    }
  }

  /** Nobody loses the way into the till because a new name was not taken. */
  private async bringBack(): Promise<void> {
    if (this.removed) await this.settings.savePersonnel(this.removed, ownToast);
    this.removed = null;
  }

  private remove({ email }: Personnel): Promise<void> {
    return this.sure(this.settings.removePersonnel(email, ownToast), (staff) =>
      staff.every((member) => member.email !== email),
    );
  }

  /** A lost answer is no failure when the server's list shows that it has happened. */
  private async sure(
    write: Promise<void>,
    hasHappened: (staff: readonly Personnel[]) => boolean,
  ): Promise<void> {
    try {
      await write;
    } catch (error) {
      if (!(error instanceof NoAnswer) || !hasHappened(await this.newestStaff())) throw error;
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

  private refuse(text: string): false {
    this.toasts.error(this.translations.text(text), { id: REFUSAL });
    return false;
  }
}
