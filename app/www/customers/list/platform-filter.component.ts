/*
 * Shows a button with the number of chosen platforms and, while open, a window with a switch for
 * each platform. The choice is a two-way model shared with the parent, so there is nothing to
 * confirm, and closing the window takes nothing back. The switches read their state from that
 * model, so clearing it turns them off, removes the badge and disables the clear button.
 */
import { ChangeDetectionStrategy, Component, model, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { SwitchRowComponent } from '../../shell/settings/switch-row.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { platforms } from '../platforms';

/** Narrows the list to those who came by certain platforms; it follows each tap. */
@Component({
  selector: 'app-platform-filter',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    LineIconComponent,
    SwitchRowComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    <button type="button" class="btn min-h-12" aria-haspopup="dialog" (click)="isOpen.set(true)">
      <app-line-icon name="sliders" class="size-5" />
      {{ 'CUSTOMERS.FILTER' | translate }}
      @if (chosen().length; as count) {
        <span class="badge bg-primary text-primary-content">{{ count }}</span>
      }
    </button>
    @if (isOpen()) {
      @let title = 'CUSTOMERS.PLATFORM' | translate;
      <app-window width="22rem" [label]="title" (closed)="isOpen.set(false)">
        <app-window-header [title]="title" [centered]="false">
          <button
            end
            type="button"
            class="btn btn-quiet"
            [disabled]="!chosen().length"
            (click)="chosen.set([])"
          >
            {{ 'CUSTOMERS.CLEAR' | translate }}
          </button>
          <app-close-button end (closed)="isOpen.set(false)" />
        </app-window-header>
        <div class="divide-line divide-y">
          @for (platform of platforms; track platform.key) {
            <app-switch-row
              tick
              [title]="platform.label"
              [value]="chosen().includes(platform.key)"
              (valueChange)="toggle(platform.key)"
            />
          }
        </div>
      </app-window>
    }
  `,
})
export class PlatformFilterComponent {
  /**
   * Holds keys, not labels. It is given a new array for each change, since a signal compares by
   * reference and would not notice a change inside the old one.
   */
  readonly chosen = model.required<readonly string[]>();

  protected readonly platforms = platforms;
  /**
   * False takes the window and its switches off the page; the choice stays in chosen.
   */
  protected readonly isOpen = signal(false);

  protected toggle(key: string): void {
    // From ['a', 'b'], toggling 'a' gives ['b'], and toggling it again gives ['b', 'a']: what
    // comes back goes to the end.
    this.chosen.update((chosen) =>
      chosen.includes(key) ? chosen.filter((each) => each !== key) : [...chosen, key],
    );
  }
}
