import {
  ChangeDetectionStrategy,
  Component,
  Injector,
  afterNextRender,
  booleanAttribute,
  inject,
  input,
  output,
} from '@angular/core';
import { SettingsRow, SettingsRowComponent } from './settings-row.component';
import { waiting } from './waiting';

/** Something that is on or off. It shows what it is given: a change that is not taken up leaves it as it was. */
@Component({
  selector: 'app-switch-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SettingsRowComponent],
  template: `
    <label class="active:bg-base-200 block cursor-pointer has-disabled:cursor-default">
      <app-settings-row
        [icon]="icon()"
        [title]="title()"
        [text]="text()"
        [waits]="waiting.isOn()"
        [warns]="warns()"
      >
        <input
          #box
          type="checkbox"
          [class]="tick() ? 'check' : 'switch'"
          [attr.role]="tick() ? null : 'switch'"
          [checked]="value()"
          [disabled]="disabled()"
          (change)="change(box)"
        />
      </app-settings-row>
    </label>
  `,
  host: { class: 'block' },
})
export class SwitchRowComponent extends SettingsRow {
  readonly value = input.required<boolean>();
  /** For one of a list, from which several are chosen. */
  readonly tick = input(false, { transform: booleanAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  readonly warns = input(false);
  readonly valueChange = output<boolean>();

  protected readonly waiting = waiting(this.value);
  private readonly injector = inject(Injector);

  protected change(box: HTMLInputElement): void {
    this.valueChange.emit(box.checked);
    this.waiting.begin();
    afterNextRender(() => (box.checked = this.value()), { injector: this.injector });
  }
}
