/*
 * Shows the payment methods as one tile per group and hands a tapped tile to the draft, which
 * decides whether a method is set at once or a further step follows. Tiles the draft refuses are
 * disabled and carry the reason as their hint. The draft's method drives the pressed state, the
 * hint and the scrolling alike.
 */
import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
} from '@angular/core';
import { PAYMENT_ICONS } from '../../checks/payment-methods';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { ArrowKeysDirective } from '../../shell/gestures/arrow-keys.directive';
import { PaymentMethodsService } from '../methods/payment-methods.service';
import { AmountDraft } from './amount-draft';
import { MethodTile, methodTiles, tileHint } from './method-tiles';

/** With what it is paid. */
@Component({
  selector: 'app-method-tiles',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, TranslatePipe],
  template: `
    @for (tile of tiles(); track tile.group) {
      <button
        type="button"
        class="choice"
        [disabled]="!!draft.refusalOf(tile)"
        [attr.aria-pressed]="isChosen(tile)"
        (click)="draft.pickTile(tile)"
      >
        <app-line-icon class="art" [name]="icons[tile.group]" />
        <span class="name">
          {{ 'ORDERS_V2.PAYMENT_MODAL.TILE.' + tile.group.toUpperCase() | translate }}
        </span>
        <span class="hint">{{ hintOf(tile) }}</span>
      </button>
    } @empty {
      <p class="text-muted">{{ 'ORDERS_V2.PAYMENT_MODAL.NO_ACTIVE_METHOD' | translate }}</p>
    }
  `,
  styleUrls: ['./choices.css', './method-tiles.component.css'],
  hostDirectives: [ArrowKeysDirective],
})
export class MethodTilesComponent {
  protected readonly draft = inject(AmountDraft);
  private readonly methods = inject(PaymentMethodsService);
  private readonly translations = inject(Translations);
  protected readonly icons = PAYMENT_ICONS;

  /**
   * Groups without a method get no tile, and the order is that of the fixed group list: one cash
   * method and two meal cards give two tiles, cash first.
   */
  protected readonly tiles = computed(() => methodTiles(this.draft.methods()));

  constructor() {
    const tiles = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // On phones they may stand in one row, which is longer than the screen is wide.
    afterRenderEffect(() => {
      // Read only to make the effect run again when the method changes, because the DOM query
      // below tracks nothing. Running after render means aria-pressed is up to date by then.
      this.draft.method();
      const chosen = tiles.querySelector('[aria-pressed=true]');
      chosen?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    });
  }

  protected isChosen({ methods }: MethodTile): boolean {
    // Compares methods rather than tiles, since the tile objects are built anew whenever the list
    // is recomputed.
    return methods.some((method) => method === this.draft.method());
  }

  protected hintOf(tile: MethodTile): string {
    // A refusal is a translation key and takes precedence over the labels.
    const refusal = this.draft.refusalOf(tile);
    if (refusal) return this.translations.text(refusal);
    const { methods } = tile;
    const chosen = methods.find((method) => method === this.draft.method());
    const labels = methods.map((method) => this.methods.getDisplayLabel(method));
    // Four labels with none chosen give the first three and an ellipsis; a single label gives an
    // empty hint, even when chosen.
    return tileHint(labels, chosen && this.methods.getDisplayLabel(chosen));
  }
}
