/*
 * Offers to open all closed branches of a platform, to go to its settings, or to close all open
 * ones. It has two faces: while `closing` is null the menu window is drawn, and once it holds
 * branches the form that asks before closing takes its place. Both work through the shared
 * service, whose busy state disables the buttons for opening and closing. However the person
 * leaves, the parent is told through one output.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import { OrderPlatform, PLATFORMS } from '../../checks/platforms/platforms';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { Branch, Branches, isClosed } from './branches';
import { CloseBranchesComponent } from './close-branches.component';

/** What can be done with all branches on one platform, whatever the list shows of them. */
@Component({
  selector: 'app-platform-menu',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseBranchesComponent,
    CloseButtonComponent,
    LineIconComponent,
    RouterLink,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  template: `
    @if (closing(); as branches) {
      <app-close-branches [branches]="branches" (closed)="closed.emit()" />
    } @else {
      @let title =
        'SETTINGS.INTEGRATION_RESTAURANTS.MENU_TITLE'
          | translate: { name: info().label, count: branches().length };
      <app-window width="27.5rem" [label]="title" (closed)="closed.emit()">
        <app-window-header [title]="title" [centered]="false">
          <app-close-button end (closed)="closed.emit()" />
        </app-window-header>
        <div class="flex flex-col gap-2 p-4">
          @if (closedOnes().length; as count) {
            <button type="button" class="btn btn-large" [disabled]="service.isBusy()" (click)="openAll()">
              {{ 'SETTINGS.INTEGRATION_RESTAURANTS.OPEN_ALL' | translate: { count } }}
            </button>
          }
          <a
            class="btn btn-large"
            [routerLink]="'/settings/integrations/' + info().detailRoute"
            (click)="closed.emit()"
          >
            {{ 'SETTINGS.INTEGRATION_RESTAURANTS.PLATFORM_SETTINGS' | translate: { name: info().label } }}
            <app-line-icon name="forward" class="size-5" />
          </a>
          @if (open().length; as count) {
            <button
              type="button"
              class="btn btn-large text-error mt-4"
              [disabled]="service.isBusy()"
              (click)="closing.set(open())"
            >
              {{ 'SETTINGS.INTEGRATION_RESTAURANTS.CLOSE_ALL' | translate: { count } }}
            </button>
          }
        </div>
      </app-window>
    }
  `,
})
export class PlatformMenuComponent {
  /**
   * The same instance as the page and the closing form use, so a change begun elsewhere disables
   * the buttons here too.
   */
  protected readonly service = inject(Branches);

  readonly platform = input.required<OrderPlatform>();
  /** All of the platform. */
  readonly branches = input.required<readonly Branch[]>();
  /**
   * Sent by the window, its close button, the link to the settings, the closing form and
   * `openAll`. Nothing here hides the menu itself.
   */
  readonly closed = output<void>();

  /** Those to be closed, as they were when the person chose to. */
  protected readonly closing = signal<readonly Branch[] | null>(null);
  protected readonly info = computed(() => PLATFORMS[this.platform()]);
  /**
   * Branches in "error" or "unknown" are in neither list. A count of 0 is falsy in the template,
   * so on a troubled platform neither the opening nor the closing button is drawn.
   */
  protected readonly open = computed(() => this.branches().filter(({ state }) => state === 'open'));
  protected readonly closedOnes = computed(() => this.branches().filter(isClosed));

  /**
   * Doesn't wait for the platform: the menu reports that it is done while the change still runs.
   * The service marks the branches as changing and shows the outcome in its toasts, which do not
   * depend on this component.
   */
  protected openAll(): void {
    void this.service.open(this.closedOnes());
    this.closed.emit();
  }
}
