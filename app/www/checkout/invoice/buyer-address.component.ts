/*
 * Edits a province and a district that the parent owns through two-way models. Focus on the
 * province field turns suggestions on; a tap on one fills the field and moves on to the district,
 * and leaving the field turns them off after a short delay and completes the name. The changed
 * output fires for typing and for a chosen suggestion, but not for that completion, so the parent
 * can tell input by hand from the rest.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { foldTurkish } from '../../core/formats/fold-turkish';
import { TranslatePipe } from '../../core/languages/translations';
import { namedProvince, suggestProvinces } from './provinces';

/** A suggestion that goes at once would move what was just tapped from under the finger. */
const HIDE_MS = 150;

/** The province and the district of a buyer. A few letters of a province are enough. */
@Component({
  selector: 'app-buyer-address',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <h3>{{ 'ORDERS_V2.INVOICE_MODAL.ADDRESS' | translate }}</h3>
    <div class="places">
      <input
        #city
        class="input"
        autocomplete="off"
        [placeholder]="'ORDERS_V2.INVOICE_MODAL.CITY' | translate"
        [attr.aria-label]="'ORDERS_V2.INVOICE_MODAL.CITY' | translate"
        [value]="il()"
        (input)="il.set(city.value); changed.emit()"
        (focus)="enterCity()"
        (blur)="leaveCity()"
      />
      <input
        #district
        class="input"
        autocomplete="off"
        [placeholder]="'ORDERS_V2.INVOICE_MODAL.DISTRICT' | translate"
        [attr.aria-label]="'ORDERS_V2.INVOICE_MODAL.DISTRICT' | translate"
        [value]="ilce()"
        (input)="ilce.set(district.value); changed.emit()"
      />
      @if (suggestions().length) {
        <div #list class="suggestions">
          @for (name of suggestions(); track name) {
            <!-- The field keeps the focus until the tap has counted. -->
            <button
              type="button"
              class="chip"
              tabindex="-1"
              (mousedown)="$event.preventDefault()"
              (click)="choose(name); district.focus()"
            >
              {{ name }}
            </button>
          }
        </div>
      }
    </div>
  `,
  styles: `
    h3 {
      margin-bottom: 0.5rem;
      font-size: 1.125rem;
      font-weight: 600;
    }

    .places {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 0.75rem;
    }

    .input {
      min-height: 3.5rem;
    }

    .suggestions {
      display: flex;
      flex-wrap: wrap;
      grid-column: 1 / -1;
      gap: 0.5rem;
    }
  `,
})
export class BuyerAddressComponent {
  readonly il = model.required<string>();
  readonly ilce = model.required<string>();
  /** By hand. */
  readonly changed = output<void>();

  protected readonly isTypingCity = signal(false);
  protected readonly suggestions = computed(() => {
    const names = this.isTypingCity() ? suggestProvinces(this.il(), 4) : [];
    // Nothing is offered once the sole match is what already stands in the field, compared without
    // regard to Turkish letter forms.
    return names.length === 1 && foldTurkish(names[0]) === foldTurkish(this.il()) ? [] : names;
  });
  private readonly list = viewChild<ElementRef<HTMLElement>>('list');
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    // Runs again when the list appears, so suggestions below the visible edge are scrolled into
    // view.
    afterRenderEffect(() => this.list()?.nativeElement.scrollIntoView({ block: 'nearest' }));
    // Otherwise a pending timer would still write to the models after the component is gone.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  protected choose(name: string): void {
    // The template focuses the district next, so leaveCity follows and finds the full name already
    // here.
    this.il.set(name);
    this.isTypingCity.set(false);
    this.changed.emit();
  }

  protected enterCity(): void {
    // Coming back within the 150 ms must stop the pending timer, or it would hide the suggestions
    // while somebody types.
    clearTimeout(this.timer);
    this.isTypingCity.set(true);
  }

  protected leaveCity(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.isTypingCity.set(false);
      // Reads the province when the time is up, not at the blur, so a suggestion tapped meanwhile
      // is kept.
      this.il.set(namedProvince(this.il()));
    }, HIDE_MS);
  }
}
