/*
 * Shows one stored value as a row that opens a window for changing it. `field` says what is edited
 * and `branch` where it is stored, with the account as the other place. The window works on
 * `typed`, a copy, so the stored value stays as it is until `save` passes the new one to
 * `PlatformSettings`.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { textOf } from '../../core/records/server-record';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { LinkRowComponent } from '../../shell/settings/link-row.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { BranchField } from './platform-pages';
import { EnteredBranch, PlatformSettings } from './platform-settings';

/** What was entered about a branch, or about the account. A key can be replaced, and never read. */
@Component({
  selector: 'app-branch-field-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, LinkRowComponent, TextFieldComponent],
  template: `
    <app-link-row [title]="title()" (pressed)="open()">
      <span [class.font-mono]="stored() && field().kind !== 'name'">{{
        stored() || platform.say('FILL')
      }}</span>
    </app-link-row>
    @if (isOpen()) {
      <app-form-window
        [title]="title()"
        [note]="isSecret() ? platform.say('SECRET_HINT') : ''"
        [save]="save"
        (closed)="isOpen.set(false)"
      >
        <app-text-field
          [isFirst]="true"
          [isCode]="field().kind !== 'name'"
          [type]="isSecret() ? 'password' : 'text'"
          [autocomplete]="isSecret() ? 'new-password' : 'off'"
          [label]="title()"
          [placeholder]="isSecret() ? platform.say('SECRET_PLACEHOLDER') : ''"
          [(value)]="typed"
        />
      </app-form-window>
    }
  `,
  host: { class: 'block' },
})
export class BranchFieldRowComponent {
  protected readonly platform = inject(PlatformSettings);

  readonly field = input.required<BranchField>();
  /** Null for the account. */
  readonly branch = input.required<EnteredBranch | null>();

  protected readonly isOpen = signal(false);
  protected readonly typed = signal('');
  protected readonly title = computed(() => this.platform.fieldTitle(this.field().name));
  protected readonly isSecret = computed(() => this.field().kind === 'secret');
  /** Of a key this device knows only that there is one. */
  protected readonly stored = computed(() =>
    textOf((this.branch()?.entry ?? this.platform.account())[this.field().name]),
  );

  protected open(): void {
    // Filled anew at each opening, so text from an abandoned edit doesn't come back. A secret
    // starts empty, as there is no readable value to begin from.
    this.typed.set(this.isSecret() ? '' : this.stored());
    this.isOpen.set(true);
  }

  protected readonly save = async (): Promise<boolean> => {
    const text = this.typed().trim();
    // Nothing to do counts as success, without a call. For a secret that means an empty input, so
    // it can't be erased here; another field can, since an empty text differs from a stored one.
    if (this.isSecret() ? !text : text === this.stored()) return true;
    // Goes along with the real text as its readable form: four dots for a secret whatever its
    // length, and a dash for a field that was emptied.
    const shown = this.isSecret() ? '••••' : text || '—';
    return this.platform.changeField(this.branch(), this.field().name, text, shown);
  };
}
