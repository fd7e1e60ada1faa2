/*
 * Shows the business's logo, names and head counts in a band, and takes a new logo. All it shows
 * is computed from the record in `BusinessEditing`, so a change there appears here without further
 * calls. The picture is the upload's preview if there is one, else the saved logo, else the
 * initials. A chosen file goes to `LogoUpload`, whose `isRunning` blocks the chooser and shows the
 * spinner meanwhile.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { textOf } from '../../core/records/server-record';
import { IMAGE_TYPES, takeFile } from '../../core/settings/image-rules';
import { restLogoUrl } from '../../core/settings/rest-logo';
import { HeroBandComponent } from '../../shell/settings/hero-band.component';
import { isAdmin } from '../staff/member-rights';
import { memberInitials } from '../staff/staff-rules';
import { BusinessEditing } from './business-editing';
import { LogoUpload } from './logo-upload';

/** The business at a glance: its logo, its names, and how many people belong to it. */
@Component({
  selector: 'app-business-band',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [HeroBandComponent, TranslatePipe],
  providers: [LogoUpload],
  template: `
    <app-hero-band kind="business" [headline]="name()" [text]="legalName()">
      <label start class="logo" [title]="'SETTINGS.RESTAURANT_PAGE.LOGO_CHANGE' | translate">
        <input
          #chooser
          type="file"
          class="sr-only"
          [accept]="imageTypes"
          [attr.aria-label]="'SETTINGS.RESTAURANT_PAGE.LOGO_CHANGE' | translate"
          [disabled]="logo.isRunning()"
          (change)="choose(chooser)"
        />
        @if (logo.preview() || saved(); as picture) {
          <img alt="" [src]="picture" />
        } @else {
          <b>{{ initials() }}</b>
        }
        @if (logo.isRunning()) {
          <span class="spinner absolute inset-0 m-auto"></span>
        }
      </label>
      <dl aside class="counts">
        @for (count of counts(); track count.text) {
          <div [class.extra]="count.isExtra">
            <dt>{{ 'SETTINGS.RESTAURANT_PAGE.' + count.text | translate: { count: count.value } }}</dt>
            <dd class="figures">{{ count.value }}</dd>
          </div>
        }
      </dl>
    </app-hero-band>
  `,
  styles: `
    app-hero-band {
      --words: 9rem;
    }

    .logo {
      position: relative;
      z-index: 1;
      display: grid;
      flex-shrink: 0;
      place-items: center;
      width: 4.5rem;
      height: 4.5rem;
      overflow: hidden;
      border-radius: var(--radius-field);
      background: var(--color-logo-plate);
      color: var(--band);
      font-size: 1.5rem;
      cursor: pointer;

      &:has(:focus-visible) {
        outline: 3px solid var(--band-content);
        outline-offset: 2px;
      }

      > img {
        width: 100%;
        height: 100%;
        object-fit: contain;
      }
    }

    .counts {
      position: relative;
      z-index: 1;
      display: flex;
      gap: 1.5rem;

      > div {
        display: flex;
        flex-direction: column-reverse;
        line-height: 1.25;
      }

      dd {
        font-size: 1.625rem;
        font-weight: 700;
      }
    }

    @media (width < 48rem) {
      .counts > .extra {
        display: none;
      }
    }
  `,
  host: { class: 'block' },
})
export class BusinessBandComponent {
  /**
   * Not among this component's providers, so it comes from further out and is shared with whoever
   * else gets it there.
   */
  private readonly business = inject(BusinessEditing).rest;
  private readonly translations = inject(Translations);
  /**
   * Provided by this component, so its preview and its running state belong to this band and go
   * with it.
   */
  protected readonly logo = inject(LogoUpload);

  protected readonly imageTypes = IMAGE_TYPES;
  protected readonly name = computed(() => textOf(this.business()?.name));
  protected readonly legalName = computed(() => textOf(this.business()?.['unvan']));
  /**
   * Seen when there is neither a preview nor a saved logo. It is computed again when the name or
   * the interface language changes.
   */
  protected readonly initials = computed(() => memberInitials(this.name(), this.translations.language()));
  protected readonly saved = computed(() => restLogoUrl(this.business()));
  /**
   * Five people of whom two are admins, with two addresses and one number to notify, give 5, 2 and
   * 3; admins count among the staff too. `text` is both the end of the translation key and the key
   * of the row, so it must stay unique. Extra counts are hidden on screens narrower than 48rem.
   */
  protected readonly counts = computed(() => {
    // Without a loaded business, or one without a staff list, both staff counts are 0.
    const staff = this.business()?.personels ?? [];
    return [
      { text: 'STAT_PERSONNEL', value: staff.length, isExtra: false },
      { text: 'STAT_ADMIN', value: staff.filter(isAdmin).length, isExtra: false },
      { text: 'STAT_NOTIFY', value: this.noticed(), isExtra: true },
    ];
  });
  /**
   * The same instance as the one `business` was taken from.
   */
  private readonly contacts = inject(BusinessEditing).contacts;
  /**
   * Counts entries, not people: somebody with both an address and a number there counts twice.
   */
  private readonly noticed = computed(
    () => this.contacts.manager_email().length + this.contacts.telephone().length,
  );

  /**
   * Does nothing when the chooser gives no file. The upload is not awaited, since the template
   * follows its progress through the signals of `logo`.
   */
  protected choose(chooser: HTMLInputElement): void {
    const file = takeFile(chooser);
    if (file) void this.logo.send(file);
  }
}
