/*
 * Shows a form window for a new branch, with the fields that the platform's page asks for and a
 * choice of printer. What is typed gathers in one draft record, and nothing reaches
 * `PlatformSettings` before `save` finds all required fields filled. Until the first attempt to
 * save, no field is marked as missing.
 */
import { ChangeDetectionStrategy, Component, computed, inject, output, signal } from '@angular/core';
import { ServerRecord, textOf } from '../../core/records/server-record';
import { ChoiceRowComponent } from '../../shell/settings/choice-row.component';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { TextFieldComponent } from '../../shell/widgets/text-field.component';
import { PlatformSettings } from './platform-settings';

/** Asks for what the platform needs to know a branch by. */
@Component({
  selector: 'app-add-branch',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChoiceRowComponent, FormWindowComponent, TextFieldComponent],
  template: `
    <app-form-window
      confirm="SETTINGS.PLATFORM_PAGE.ADD_SHORT"
      [title]="platform.say('BRANCH_ADD')"
      [note]="platform.say('CONNECTION_NOTE')"
      [save]="save"
      (closed)="closed.emit()"
    >
      <div class="grid grid-cols-2 gap-x-3 gap-y-5">
        @for (field of fields; track field.name) {
          <app-text-field
            [class]="field.kind === 'name' ? 'col-span-2' : ''"
            [isFirst]="$first"
            [isCode]="field.kind !== 'name'"
            [type]="field.kind === 'secret' ? 'password' : 'text'"
            [autocomplete]="field.kind === 'secret' ? 'new-password' : 'off'"
            [label]="platform.fieldTitle(field.name)"
            [placeholder]="field.kind === 'name' ? platform.say('REST_NAME_PLACEHOLDER') : ''"
            [error]="isMissing(field.name) ? missing : ''"
            [value]="textIn(field.name)"
            (valueChange)="set(field.name, $event)"
          />
        }
      </div>
      <div class="card">
        <app-choice-row
          [title]="platform.say('PRINTER')"
          [choices]="platform.printers('')"
          [value]="textIn('printer')"
          (valueChange)="set('printer', $event)"
        />
      </div>
    </app-form-window>
  `,
})
export class AddBranchComponent {
  /**
   * Has to stay the first member: the initial values of `fields` and `draft` already read it.
   */
  protected readonly platform = inject(PlatformSettings);

  readonly closed = output<void>();

  /** Its name first: that is what people know. */
  protected readonly fields = this.platform.page.fields.toSorted(
    (a, b) => Number(b.kind === 'name') - Number(a.kind === 'name'),
  );
  protected readonly missing = 'SETTINGS.PLATFORM_PAGE.CODE_MISSING';
  /**
   * Must hold all fields and `printer` from the start, because `textIn` would turn an absent one
   * into the word `undefined`, which also counts as filled.
   */
  private readonly draft = signal<ServerRecord>(this.platform.emptyEntry());
  /**
   * Never goes back to false, so after a failed attempt the marks follow the typing: they go when
   * a field is filled and return when it is emptied.
   */
  private readonly wasSent = signal(false);
  /**
   * Holds the required fields that are still empty, not all required ones. Spaces alone count as
   * empty.
   */
  private readonly required = computed(() =>
    this.platform.page.fields.filter(({ name, isRequired }) => isRequired && !this.textIn(name).trim()),
  );

  protected textIn(name: string): string {
    return String(this.draft()[name]);
  }

  protected set(name: string, value: string): void {
    // A new record each time, since a signal doesn't notice a change inside the old one.
    this.draft.update((draft) => ({ ...draft, [name]: value }));
  }

  protected isMissing(name: string): boolean {
    return this.wasSent() && this.required().some((field) => field.name === name);
  }

  /**
   * An arrow function, because the template hands it over uncalled and `this` must still be the
   * component.
   */
  protected readonly save = async (): Promise<boolean> => {
    this.wasSent.set(true);
    if (this.required().length) return false;
    const trimmed = Object.entries(this.draft()).map(([name, value]) => [name, textOf(value)]);
    return this.platform.add(Object.fromEntries(trimmed));
  };
}
