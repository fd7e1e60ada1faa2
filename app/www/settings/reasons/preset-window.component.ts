/*
 * Shows the form for one preset and passes what was typed to the editing service. The fields are a
 * working copy taken from the `preset` input, and a null preset starts from the empty one and
 * hides deletion. `kind` decides which inputs appear: the choice of type for notes, the platform's
 * id and percentage for discounts. The form window gets `save` and `remove` as functions, and
 * their boolean says whether the work is done.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { RestSettingsService } from '../../core/settings/rest-settings.service';
import { FormWindowComponent } from '../../shell/settings/form-window.component';
import { ChoiceFieldComponent } from '../../shell/widgets/choice-field.component';
import { KINDS, NEW_PRESET, Preset, PresetKind } from './preset';
import { PresetEditing } from './preset-editing';

/** Adds, changes or deletes one reason or quick note. */
@Component({
  selector: 'app-preset-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ChoiceFieldComponent, FormWindowComponent, TranslatePipe],
  template: `
    <app-form-window
      [title]="texts() + (preset() ? 'EDIT_TITLE' : 'ADD_TITLE') | translate"
      [note]="texts() + 'DESC' | translate"
      [confirm]="preset() ? 'COMMON.SAVE' : 'COMMON.ADD'"
      [save]="save"
      [remove]="preset() ? remove : undefined"
      (closed)="closed.emit()"
    >
      @if (kind() === 'note') {
        <app-choice-field [label]="texts() + 'TYPE_LABEL' | translate" [choices]="types" [(value)]="type" />
      }
      <label class="field">
        <span class="field-label">{{ texts() + 'LABEL' | translate }}</span>
        <input
          #text
          class="input min-h-14"
          data-autofocus
          autocomplete="off"
          [placeholder]="texts() + 'PLACEHOLDER' | translate"
          [value]="fields().text"
          (input)="change({ text: text.value })"
        />
        @if (kind() === 'delete' && preset(); as reason) {
          <span class="field-hint">
            {{
              'SETTINGS.ORDER_RECEIPT.PAGE.' + (reason.count ? 'USED' : 'NOT_USED')
                | translate: { count: reason.count }
            }}
          </span>
        }
      </label>
      @if (kind() === 'discount' && settings.isReztoranEnabled()) {
        <div class="grid grid-cols-2 items-end gap-3">
          <label class="field">
            <span class="field-label">Reztoran ID</span>
            <input
              #id
              class="input min-h-14"
              autocomplete="off"
              [placeholder]="'SETTINGS.ORDER_RECEIPT_PAGE.REZTORAN_ID_PLACEHOLDER' | translate"
              [value]="fields().reztoran_id"
              (input)="change({ reztoran_id: id.value })"
            />
          </label>
          <label class="field">
            <span class="field-label">
              {{ 'SETTINGS.ORDER_RECEIPT_PAGE.REZTORAN_PERCENT_LABEL' | translate }}
            </span>
            <input
              #percent
              class="input min-h-14"
              inputmode="decimal"
              autocomplete="off"
              [placeholder]="'SETTINGS.ORDER_RECEIPT_PAGE.REZTORAN_PERCENT_PLACEHOLDER' | translate"
              [value]="fields().tutar"
              (input)="change({ tutar: percent.value })"
            />
          </label>
        </div>
        <p class="text-muted -mt-2 text-sm">
          {{ 'SETTINGS.ORDER_RECEIPT_PAGE.REZTORAN_ID_DESC' | translate }}
          {{ 'SETTINGS.ORDER_RECEIPT_PAGE.REZTORAN_PERCENT_DESC' | translate }}
        </p>
      }
    </app-form-window>
  `,
})
export class PresetWindowComponent {
  private readonly editing = inject(PresetEditing);
  protected readonly settings = inject(RestSettingsService);

  readonly kind = input.required<PresetKind>();
  /** Null for a new one. */
  readonly preset = input.required<Preset | null>();
  readonly closed = output<void>();

  /**
   * `as const` keeps the values as the two literal types that a preset's `type` allows. They would
   * otherwise widen to string.
   */
  protected readonly types = [
    { value: 'urun' as const, text: 'SETTINGS.ORDER_RECEIPT.QUICK_NOTES.TYPE_PRODUCT' },
    { value: 'adisyon' as const, text: 'SETTINGS.ORDER_RECEIPT.QUICK_NOTES.TYPE_DESK' },
  ];
  /**
   * The template appends the last part of the key. For "delete" this gives
   * SETTINGS.ORDER_RECEIPT.DELETE_REASONS.MODAL. and then, for instance, EDIT_TITLE.
   */
  protected readonly texts = computed(() => `SETTINGS.ORDER_RECEIPT.${KINDS[this.kind()].texts}.MODAL.`);
  /**
   * Writable, yet taken anew when the `preset` input changes, which discards what was typed for
   * the one before.
   */
  protected readonly fields = linkedSignal(() => this.preset() ?? NEW_PRESET);
  /**
   * Kept apart from `fields` so that the choice field can bind to it both ways. `save` reads the
   * type from here, so the `type` inside `fields` doesn't count.
   */
  protected readonly type = linkedSignal(() => (this.preset() ?? NEW_PRESET).type);

  /**
   * An arrow function because the form window receives it as a value: `this` has to stay this
   * component. The untouched preset goes along with the typed fields, so that the service can work
   * out which of them changed.
   */
  protected readonly save = (): Promise<boolean> => {
    const { text, reztoran_id, tutar } = this.fields();
    return this.editing.save(this.kind(), this.preset(), {
      text: text.trim(),
      type: this.type(),
      reztoran_id: reztoran_id.trim(),
      tutar: tutar.trim().replace(',', '.'),
    });
  };
  /**
   * With no preset there is nothing to delete, and the answer is true without a question.
   * Otherwise the service asks first, and declining gives false.
   */
  protected readonly remove = async (): Promise<boolean> => {
    const preset = this.preset();
    return !preset || this.editing.remove(this.kind(), preset);
  };

  /**
   * Makes a new object each time, so typing alters neither the preset passed in nor the shared
   * `NEW_PRESET`.
   */
  protected change(fields: Partial<Preset>): void {
    this.fields.update((now) => ({ ...now, ...fields }));
  }
}
