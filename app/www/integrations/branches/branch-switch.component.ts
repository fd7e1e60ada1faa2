/*
 * Shows whether a branch takes orders and turns a tap into opening, closing, a question for how
 * long, or an explanation. The browser flips a checkbox before the change event arrives, so the
 * template first sets it back to `isOn` and then calls `toggle`; the box moves only when the
 * branch does. `Branches` does the work and, while busy, disables the switch.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { Branch, Branches, closesForAWhile } from './branches';
import { CloseBranchesComponent } from './close-branches.component';

/** Whether a branch takes orders. It shows what will be while the platform is asked, and asks how long it shall stay closed. */
@Component({
  selector: 'app-branch-switch',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [CloseBranchesComponent, TranslatePipe],
  template: `
    @if (branch().target !== null) {
      <span class="spinner text-muted size-5"></span>
    }
    <input
      #box
      type="checkbox"
      role="switch"
      class="switch"
      [class.opacity-45]="branch().state === 'error'"
      [attr.aria-label]="'SETTINGS.INTEGRATION_RESTAURANTS.SWITCH_LABEL' | translate: { name: branch().name }"
      [attr.aria-busy]="branch().target !== null"
      [checked]="isOn()"
      [disabled]="branches.isBusy()"
      (change)="box.checked = isOn(); toggle()"
    />
    @if (isAsking()) {
      <app-close-branches [branches]="[branch()]" (closed)="isAsking.set(false)" />
    }
  `,
  host: { class: 'flex items-center gap-3' },
})
export class BranchSwitchComponent {
  protected readonly branches = inject(Branches);

  readonly branch = input.required<Branch>();

  protected readonly isAsking = signal(false);
  /**
   * A wish under way goes before the known state. A target of false counts too, since `??` passes
   * over null and undefined only: an open branch that is being closed already shows off.
   */
  protected readonly isOn = computed(() => this.branch().target ?? this.branch().state === 'open');

  protected toggle(): void {
    const branch = this.branch();
    const { platform } = branch.rest;
    // The order matters: a branch in error is neither opened nor closed. Every other state but
    // `open` leads to opening, an unknown one as well, and only an open branch comes to the
    // question of how it closes.
    if (branch.state === 'error') this.branches.explain(platform);
    else if (branch.state !== 'open') void this.branches.open([branch]);
    else if (closesForAWhile(platform)) this.isAsking.set(true);
    else void this.branches.close([branch]);
  }
}
