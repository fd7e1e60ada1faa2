/*
 * Turns a desk, the business settings and the current time into what one table on the plan shows.
 * The desk's face supplies its state, phase and price, from which computed signals derive minutes,
 * title and amount. These feed both the joined name and the laid-out label, which says more as the
 * tier rises. While something is being done with the desk, its phase replaces the usual label.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { DeskStatus } from '../../checks/desk';
import { Translations } from '../../core/languages/translations';
import { CurrencyStateService } from '../../core/formats/currency-state.service';
import { sameRecord } from '../../core/records/same-record';
import { deskFace } from '../desk-menu/desk-face';
import { DrawnTable, FloorDesk } from './drawn-table';
import { FloorPlanSettings } from './floor-settings';
import { MIN_TAP_PX } from './floor-view';
import { minutesOpen, waiterInitials } from './opening-time';
import { layLabel } from './table-label';

/** A table to work with: in the colours of its desk, with what that says of itself. */
@Component({
  selector: '[appFloorTable]',
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './floor-table.component.html',
  styleUrls: ['../desk-menu/desk-colors.css', './floor-table.component.css'],
  host: {
    role: 'button',
    tabindex: '0',
    '[class.with-menu]': 'hasMenu()',
    '[attr.aria-busy]': "phase() === 'opening' || phase() === 'closing'",
  },
})
export class FloorTableComponent extends DrawnTable {
  private readonly translations = inject(Translations);
  private readonly currency = inject(CurrencyStateService);

  readonly desk = input.required<FloorDesk>();
  readonly settings = input.required<FloorPlanSettings>();
  /** The time, in milliseconds. */
  readonly clock = input.required<number>();
  readonly hasMenu = input(false);

  /**
   * Takes the signal itself, not its value, since a required input cannot be read while the fields
   * are being set up.
   */
  protected readonly face = deskFace(this.desk);
  protected readonly look = computed(() => this.face.state().look);
  protected override readonly phase = this.face.phase;

  protected override readonly reach = computed(() => {
    const { w, h } = this.table();
    // Dividing by the scale turns pixels into plan units. If the smallest tap size were 40, a
    // table of 45 units at scale 0.5 would be 22.5 pixels wide and get a reach of 40 units, which
    // is 20 pixels.
    return Math.min(w, h) * this.scale() < MIN_TAP_PX ? MIN_TAP_PX / 2 / this.scale() : null;
  });

  private readonly minutes = computed(() => {
    const desk = this.face.now();
    return desk.status < DeskStatus.ordered ? null : minutesOpen(desk, this.clock());
  });
  /** Guests who sit long stand out. */
  protected readonly ring = computed(() => {
    const { duration_warn_min, duration_alert_min } = this.settings();
    const minutes = this.minutes() ?? 0;
    // The higher limit is tested first. With 60 and 120, a table open for 130 minutes would
    // otherwise stop at 'long'.
    return minutes >= duration_alert_min ? 'very-long' : minutes >= duration_warn_min ? 'long' : null;
  });

  private readonly title = computed(() => this.table().label || this.face.now().name || '?');
  private readonly amount = computed(() => {
    const price = this.face.price();
    if (price === null) return '';
    // Whole prices go without decimals, others with two: 12 stays 12, while 12.5 is asked for as
    // 12.50.
    const digits = Number.isInteger(price) ? '1.0-0' : '1.2-2';
    return this.currency.format(price, digits);
  });
  /** What is being done with the desk, in a word. */
  private readonly doing = computed(() => {
    const phase = this.phase();
    return phase ? this.translations.text(`DESK_CONTEXT.${phase.toUpperCase()}`) : '';
  });
  protected readonly name = computed(() => {
    const { text } = this.face.state();
    const state = text && this.translations.text(text);
    return [this.title(), this.amount(), state, this.doing()].filter(Boolean).join(' ');
  });

  /**
   * The clock makes this run again and build a new object; comparing by content keeps the old one
   * when nothing visible has changed.
   */
  protected readonly label = computed(
    () => {
      const tier = this.tier();
      const phase = this.phase();
      if (phase) {
        const icon = phase === 'closed' ? ('done' as const) : ('busy' as const);
        return layLabel({ name: this.title(), captions: tier > 1 ? [this.doing()] : [], icon }, this.size());
      }
      // Tier 0 leaves the name alone, 1 adds the icon, 2 the amount and 3 the captions.
      const said = {
        name: this.title(),
        amount: tier > 1 && this.settings().show.total ? this.amount() : '',
        captions: tier > 2 ? this.captions() : [],
        icon: tier > 0 ? this.face.state().icon : null,
      };
      return layLabel(said, this.size());
    },
    { equal: sameRecord },
  );

  private captions(): string[] {
    const desk = this.face.now();
    const { show } = this.settings();
    const say = (what: string, count: number) => this.translations.text(`FLOOR_CANVAS.${what}`, { count });
    if (desk.status === DeskStatus.free) return [say('SEATS', this.table().seats)];
    // A desk that is neither free nor ordered at has no captions.
    if (desk.status < DeskStatus.ordered) return [];
    const minutes = show.duration ? this.minutes() : null;
    // Minutes are compared with null, so a table opened just now still says 0, whereas a guest
    // count of 0 is left out.
    return [
      minutes === null ? '' : say('MINUTES', minutes),
      show.guests && desk.adisyon.kuver ? say('GUESTS', desk.adisyon.kuver) : '',
      show.waiter ? waiterInitials(desk) : '',
    ].filter(Boolean);
  }
}
