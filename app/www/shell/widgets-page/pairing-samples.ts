/*
 * Draws the pairing panel once for each entry of one list, each at full window height, and below
 * them a narrow screen address with a fixed sample. The list alone decides what a panel shows: an
 * entry with a code gets an empty warning, and a null entry gets the offline text.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { PairingPanelComponent } from '../pairing/pairing-panel.component';
import { ScreenAddressComponent } from '../pairing/screen-address.component';

@Component({
  selector: 'app-pairing-samples',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [PairingPanelComponent, ScreenAddressComponent, TranslatePipe],
  template: `
    <div class="flex flex-wrap items-start gap-4">
      @for (code of codes; track $index) {
        <div class="h-dvh w-full">
          <app-pairing-panel
            [brand]="'ORDER_SCREEN.PAIR_BRAND' | translate"
            [title]="'ORDER_SCREEN.PAIR_TITLE' | translate"
            [steps]="[
              'ORDER_SCREEN.PAIR_STEP1' | translate,
              'ORDER_SCREEN.PAIR_STEP2' | translate,
              'ORDER_SCREEN.PAIR_STEP3' | translate,
            ]"
            [code]="code"
            [warning]="code ? '' : ('ORDER_SCREEN.OFFLINE' | translate)"
          />
        </div>
      }
      <app-screen-address
        class="w-60"
        address="https://kavro.example/screen"
        [hint]="'SETTINGS.ORDER_SCREEN.ADDRESS_HINT' | translate"
      />
    </div>
  `,
})
export class PairingSamples {
  /**
   * The code expires 500 seconds, or 8 minutes 20, after this component is created, so it is
   * current whenever the page opens.
   */
  protected readonly codes = [{ secret: '', code: '407613', expiresAt: Date.now() + 500_000 }, null];
}
