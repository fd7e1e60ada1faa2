/*
 * Shows the staff that the guest is typing on her own display, with a ring that empties while she
 * is silent. The loop in the template tracks the count of her signs: a new count throws the old
 * ring away and draws another, which starts its animation from full. The ring can shrink smoothly
 * because `--left` is registered as a percentage; a plain custom property would jump. The button
 * hands the word back by stopping the question, and is disabled while her number is being taken to
 * the desk.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CountryNames, CountryService } from '../../shell/phone-input/country.service';
import { GuestQuestion } from './guest-question';
import { IDLE_MS } from './guest-screens';

/** The guest has the word. Her digits are not for the staff, but the ring shows that she is still there. */
@Component({
  selector: 'app-guest-typing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    @for (sign of [guest.signsOfLife()]; track sign) {
      <span class="ring" [style.animation-duration.ms]="idleMs">
        <app-line-icon name="phone" />
      </span>
    }
    <div role="status">
      <h3>{{ 'ORDERS_V2.LOYALTY.SCREEN.WAIT_TITLE' | translate }}</h3>
      <p class="text-muted">{{ 'ORDERS_V2.LOYALTY.SCREEN.WAIT_HINT' | translate }}</p>
    </div>
    <p class="country">
      <span class="text-muted">{{ 'ORDERS_V2.LOYALTY.SCREEN.COUNTRY' | translate }}</span>
      <b>{{ countryName() }}</b>
      <span class="figures">{{ guest.question()?.country?.dial_code ?? '+90' }}</span>
      <button type="button" class="btn" [disabled]="guest.question()?.isAnswered" (click)="guest.stop()">
        {{ 'ORDERS_V2.LOYALTY.CHANGE' | translate }}
      </button>
    </p>
  `,
  styles: `
    @property --left {
      syntax: '<percentage>';
      inherits: false;
      initial-value: 100%;
    }

    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      align-items: center;
      justify-content: center;
      gap: 1.25rem;
      text-align: center;
      text-wrap: balance;
    }

    .ring {
      display: grid;
      place-items: center;
      width: 7rem;
      aspect-ratio: 1;
      border-radius: 50%;
      background:
        radial-gradient(closest-side, var(--color-base-100) 88%, transparent 89%),
        conic-gradient(var(--color-primary) var(--left), var(--color-base-300) 0);
      font-size: 2rem;
      animation: empty linear forwards;
    }

    @keyframes empty {
      to {
        --left: 0%;
      }
    }

    h3 {
      font-size: 1.25rem;
      font-weight: 600;
    }

    .country {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: center;
      gap: 0.5rem 0.75rem;
    }
  `,
})
export class GuestTypingComponent {
  /**
   * GuestQuestion is not provided in root, so this component must stand below whatever provides
   * it, and shares that one's question.
   */
  protected readonly guest = inject(GuestQuestion);
  /**
   * The ring is empty after 60 seconds, whereas the question itself ends 5 seconds later, leaving
   * time for a reply still on its way.
   */
  protected readonly idleMs = IDLE_MS;
  private readonly translations = inject(Translations);
  private readonly names = signal<CountryNames>({});

  /**
   * Tries the name in the till's language, then the one in the country's own record, then
   * 'Türkiye'. Without a country 'TR' is looked up, in keeping with the '+90' shown beside it.
   */
  protected readonly countryName = computed(() => {
    const country = this.guest.question()?.country;
    const names = this.names()[this.translations.language()];
    return names?.[country?.code ?? 'TR'] ?? country?.name ?? 'Türkiye';
  });

  /**
   * The names arrive later or not at all; until then the map is empty and countryName makes do
   * with its fallbacks.
   */
  constructor() {
    // The phone field has asked for them before.
    void inject(CountryService)
      .getNames()
      .then((names) => this.names.set(names))
      .catch(() => undefined);
  }
}
