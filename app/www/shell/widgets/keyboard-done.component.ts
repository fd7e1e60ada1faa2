import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { KeyboardStateService } from '../layout/keyboard-state.service';

/** Puts the on-screen keyboard away; it stands in the head of a window as long as the keyboard covers the rest. */
@Component({
  selector: 'app-keyboard-done',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    @if (keyboard.open()) {
      <button type="button" class="btn btn-quiet" (click)="dismiss()">{{ 'COMMON.OK' | translate }}</button>
    }
  `,
  host: { class: 'contents' },
})
export class KeyboardDoneComponent {
  protected readonly keyboard = inject(KeyboardStateService);

  protected dismiss(): void {
    (document.activeElement as HTMLElement | null)?.blur();
  }
}
