/*
 * Asks for a terminal's name, number and optional address, and adds it to the list in the
 * business's settings. The form window gets `save` as a value, and its result says whether the
 * terminal is stored. The fields are checked first, one problem at a time; then the addition is
 * handed over as a function of the settings, which looks for the number once more.
 */
import { ChangeDetectionStrategy, Component, inject, output, signal } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { textOf } from '../../../core/records/server-record';
import { PavoTerminal, readPavoTerminals } from '../../../core/settings/payment-terminals';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { FormWindowComponent } from '../../../shell/settings/form-window.component';
import { TextFieldComponent } from '../../../shell/widgets/text-field.component';

/** Adds a Pavo terminal to the business. */
@Component({
  selector: 'app-pavo-terminal-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [FormWindowComponent, TextFieldComponent, TranslatePipe],
  template: `
    <app-form-window
      [title]="'SETTINGS.PAVO_PAGE.ADD_DEVICE' | translate"
      [save]="save"
      (closed)="closed.emit()"
    >
      <p class="text-muted">{{ 'SETTINGS.PAVO_PAGE.MODAL_DESC' | translate }}</p>
      <app-text-field
        [label]="('SETTINGS.PAVO_PAGE.DEVICE_NAME' | translate) + ' *'"
        [placeholder]="'SETTINGS.PAVO_PAGE.NAME_PLACEHOLDER' | translate"
        [isFirst]="true"
        [error]="problem().name"
        [(value)]="name"
      />
      <app-text-field
        [label]="('SETTINGS.PAVO_PAGE.SICIL_NO' | translate) + ' *'"
        [placeholder]="'SETTINGS.PAVO_PAGE.SICIL_PLACEHOLDER' | translate"
        [error]="problem().number"
        [(value)]="number"
      />
      <app-text-field
        [label]="'SETTINGS.PAVO_PAGE.DEVICE_IP' | translate"
        [placeholder]="'SETTINGS.PAVO_PAGE.IP_PLACEHOLDER' | translate"
        [(value)]="address"
      >
        <span labelNote class="text-muted font-normal">
          · {{ 'SETTINGS.PAVO_PAGE.OPTIONAL' | translate }}
        </span>
      </app-text-field>
    </app-form-window>
  `,
})
export class PavoTerminalWindowComponent {
  private readonly settings = inject(RestSettingsService);

  readonly closed = output<void>();

  protected readonly name = signal('');
  protected readonly number = signal('');
  protected readonly address = signal('');
  /** By field, the key of what is wrong. */
  protected readonly problem = signal<{ name?: string; number?: string }>({});

  /**
   * An arrow function, because the template passes it on as a value and it must keep its `this`.
   */
  protected readonly save = async (): Promise<boolean> => {
    // `textOf` also trims, so " B2 " is compared and stored as "B2", and a name of spaces alone
    // counts as missing.
    const [sicil_name, sicil_no, gmp_id] = [this.name(), this.number(), this.address()].map(textOf);
    const isTaken = (terminals: readonly PavoTerminal[]) =>
      terminals.some((one) => textOf(one.sicil_no) === sicil_no);
    this.problem.set({});
    if (!sicil_name) return this.refuse({ name: 'SETTINGS.PAVO_PAGE.ERR_NAME_REQUIRED' });
    if (!sicil_no) return this.refuse({ number: 'SETTINGS.PAVO_PAGE.ERR_SICIL_REQUIRED' });
    // Looks at the settings known here, so that a number already in use is reported at its field
    // before anything is sent.
    if (isTaken(this.settings.getPavoTerminals()))
      return this.refuse({ number: 'SETTINGS.PAVO_PAGE.ERR_SICIL_EXISTS' });
    // Works on the settings it is given, not on those checked above. If the number is in there by
    // now, the empty change leaves the list alone, so running it a second time can't add the
    // terminal twice.
    const add = ({ pavo_terminals }: Record<string, unknown>) => {
      const terminals = readPavoTerminals(pavo_terminals);
      // Another till may have added it, or a lost answer has arrived.
      if (isTaken(terminals)) return {};
      // Spreading an empty string adds nothing, so a terminal without an address gets no `gmp_id`
      // at all.
      return { pavo_terminals: [...terminals, { sicil_name, sicil_no, ...(gmp_id && { gmp_id }) }] };
    };
    return this.settings.changeSettings(add, { failed: 'SETTINGS.PAVO_PAGE.ERR_DEVICES_SAVE' });
  };

  /**
   * Returns the literal `false`, so that `save` can mark a field and report failure in one
   * statement.
   */
  private refuse(problem: { name?: string; number?: string }): false {
    this.problem.set(problem);
    return false;
  }
}
