/*
 * Offers what the menus hold as three lists, one for each tab, and emits the tapped id together
 * with the list it came from. Menus, tab, search text and excluded products feed a chain of
 * computed signals, from the full lists through the matches to the options on screen. Without
 * menus it says that they are loading. It saves nothing and doesn't mark what was picked: the
 * parent does the saving, sets busy meanwhile and names the products to leave out.
 */
import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { Menu } from '../../core/menus/menu';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { SearchFieldComponent } from '../../shell/widgets/search-field.component';
import { MOST_SHOWN, findChoices, itemChoices } from './item-choices';
import { LoyaltyPick, LoyaltySource } from './programme';

/**
 * In the order of the tabs; the names are translation keys.
 */
const SOURCES: readonly { source: LoyaltySource; name: string }[] = [
  { source: 'item', name: 'SETTINGS.LOYALTY.PICKER.SOURCE_ITEM' },
  { source: 'category', name: 'SETTINGS.LOYALTY.PICKER.SOURCE_CATEGORY' },
  { source: 'menu', name: 'SETTINGS.LOYALTY.PICKER.SOURCE_MENU' },
];

/** Finds products, or whole categories and menus of them. It stays for the next choice. */
@Component({
  selector: 'app-loyalty-item-picker',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [EmptyStateComponent, LineIconComponent, SearchFieldComponent, TranslatePipe],
  template: `
    <div class="flex flex-col gap-3 p-4">
      <div class="segments w-full" role="tablist">
        @for (one of sources; track one.source) {
          <button
            type="button"
            role="tab"
            class="flex-1"
            [attr.aria-selected]="one.source === source()"
            [attr.aria-pressed]="one.source === source()"
            (click)="source.set(one.source)"
          >
            {{ one.name | translate }}
          </button>
        }
      </div>
      <app-search-field [label]="'SETTINGS.LOYALTY.PICKER.SEARCH' | translate" [(term)]="query" />
    </div>
    @if (!menus().length) {
      <p class="text-muted p-4 text-center">{{ 'SETTINGS.LOYALTY.PICKER.MENU_LOADING' | translate }}</p>
    } @else {
      <div class="divide-line divide-y">
        @for (option of options(); track option.id) {
          <button
            type="button"
            class="active:bg-base-200 flex min-h-14 w-full items-center gap-4 px-4 py-2 text-left font-semibold"
            [disabled]="busy()"
            (click)="pick(option.id)"
          >
            <span class="min-w-0 flex-1 wrap-anywhere">{{ option.label }}</span>
            <app-line-icon name="plus" class="text-primary" />
          </button>
        } @empty {
          <app-empty-state kind="search" size="sm" [title]="'SETTINGS.LOYALTY.PICKER.EMPTY' | translate" />
        }
      </div>
      @if (matches().length > options().length) {
        <p class="text-muted p-4 text-sm">{{ 'SETTINGS.LOYALTY.PICKER.MORE' | translate }}</p>
      }
    }
  `,
  host: { class: 'block' },
})
export class LoyaltyItemPickerComponent {
  readonly menus = input.required<readonly Menu[]>();
  /** Products that are there already. */
  readonly excludeIds = input<ReadonlySet<string>>(new Set());
  /** A choice is being saved; no other is taken meanwhile. */
  readonly busy = input(false);
  readonly picked = output<LoyaltyPick>();

  protected readonly sources = SOURCES;
  protected readonly source = signal<LoyaltySource>('item');
  /**
   * Kept when the tab changes, so the same text is then looked for in the other list.
   */
  protected readonly query = signal('');
  /**
   * Building the lists goes through every product and sorts, so it stands apart from the search
   * and is done again only for new menus.
   */
  private readonly lists = computed(() => itemChoices(this.menus()));
  protected readonly matches = computed(() => {
    // The excluded ids are those of products. A category or menu stays on offer even when its
    // products are there already, as it may have gained others.
    const excluded = this.source() === 'item' ? this.excludeIds() : new Set<string>();
    return findChoices(this.lists()[this.source()], this.query(), excluded);
  });
  /**
   * With 80 hits, matches holds 51 and 50 are shown, and the difference brings up the line about
   * more. With exactly 50 both are equal and the line stays away.
   */
  protected readonly options = computed(() => this.matches().slice(0, MOST_SHOWN));

  protected pick(id: string): void {
    // The buttons are disabled while busy, but a tap can come before that is rendered.
    if (!this.busy()) this.picked.emit({ source: this.source(), id });
  }
}
