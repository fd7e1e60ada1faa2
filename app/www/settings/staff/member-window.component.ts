/*
 * Holds an editable draft of one staff member and hands the differences to MemberSaving. Name,
 * role, group and single-right edits go into the draft, from which the counts, matching role and
 * switch rows are computed; the PIN is kept apart. Saving compares the draft with the starting
 * record and sends only what differs, so changes made elsewhere to other fields survive.
 * MemberSaving is provided by the component itself, so its memory of half-finished saves belongs
 * to this one window. The window closes when saving or removing answers true.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { holdsPermission } from '../../core/permissions/permission.service';
import {
  NEEDED_FOR,
  PERMISSION_GROUPS,
  Permission,
  PermissionGroup,
} from '../../core/permissions/permissions';
import { changedFields } from '../../core/records/same-record';
import { AuthService } from '../../core/session/auth.service';
import { Personnel } from '../../core/session/session-records';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { focusWrongField } from '../../shell/widgets/focus-wrong-field';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { MemberSaving } from './member-saving';
import {
  ROLES,
  ROLE_NAMES,
  Role,
  VISIBLE_KEYS,
  applyPreset,
  countOn,
  matchPreset,
  mergeWithDefaults,
  toggleGroup,
} from './member-rights';
import { isSameName } from './staff-rules';

/** Adds a staff member, or changes or removes one. */
@Component({
  selector: 'app-member-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BusyButtonComponent,
    CloseButtonComponent,
    LineIconComponent,
    SwitchRowComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  providers: [MemberSaving],
  templateUrl: './member-window.component.html',
})
export class MemberWindowComponent {
  private readonly auth = inject(AuthService);
  protected readonly saving = inject(MemberSaving);

  /** As it was when the window opened; null for a new one. */
  readonly member = input.required<Personnel | null>();
  readonly closed = output<void>();

  protected readonly roles = ROLES;
  protected readonly roleNames = ROLE_NAMES;
  protected readonly total = VISIBLE_KEYS.length;

  private readonly before = computed(() => mergeWithDefaults(this.member() ?? {}));
  /**
   * A writable copy: edits stay here, and a new value of the member input replaces them with that
   * member's record.
   */
  protected readonly draft = linkedSignal(() => this.before());
  /** Typed since the window opened. The PIN of now is shown to nobody. */
  protected readonly pin = signal('');
  /**
   * Compares the name the window opened with, not the draft, so retyping the name does not change
   * the answer. A new member has no name and never matches.
   */
  protected readonly isSelf = computed(() =>
    isSameName(this.member()?.email, this.auth.currentPersonnel()?.email),
  );
  protected readonly role = computed(() => matchPreset(this.draft()));
  protected readonly onCount = computed(() => countOn(this.draft()));
  protected readonly groups = computed(() => {
    const draft = this.draft();
    return PERMISSION_GROUPS.map((group) => ({
      group,
      on: countOn(draft, group.keys),
      rows: group.keys.map((key) => {
        // A right listed here hangs on another. Its row is marked off while that other one is
        // missing, though its own value in the draft stays untouched.
        const needed = NEEDED_FOR[key];
        return {
          key,
          text: `SETTINGS.PERSONNEL.PERMISSIONS.${key.toUpperCase()}`,
          isOn: holdsPermission(draft, key),
          isChild: !!needed,
          isOff: !!needed && !holdsPermission(draft, needed),
        };
      }),
    }));
  });

  protected setName(email: string): void {
    this.draft.update((draft) => ({ ...draft, email }));
    this.saving.mend('email');
  }

  /** The lock screen has no other keys. */
  protected typePin(field: HTMLInputElement): void {
    this.pin.set(field.value.replace(/\D/g, ''));
    // Typing "12a" leaves the signal at "12", which is no change to it, so the letter has to be
    // taken out of the field directly.
    field.value = this.pin();
    this.saving.mend('pass');
  }

  protected choose(role: Role): void {
    this.draft.update((draft) => applyPreset(draft, role));
  }

  protected toggleGroup(group: PermissionGroup): void {
    this.draft.update((draft) => toggleGroup(draft, group));
  }

  protected set(key: Permission, on: boolean): void {
    this.draft.update((draft) => ({ ...draft, [key]: on }));
  }

  protected async save(submit: Event): Promise<void> {
    submit.preventDefault();
    const form = submit.target as HTMLElement;
    const changed = changedFields(this.before(), this.draft());
    // An empty PIN adds no pass field, so the server's present PIN stays; a new member without one
    // is refused.
    const changes = { ...changed, ...(this.pin() && { pass: this.pin() }) };
    // True also comes back when the member no longer exists on the server. False, after a refusal
    // or failure, keeps the window and its draft.
    if (await this.saving.save(this.member(), changes)) this.closed.emit();
    else focusWrongField(form);
  }

  protected async remove(member: Personnel): Promise<void> {
    if (await this.saving.delete(member)) this.closed.emit();
  }
}
