/*
 * Looks up the scene for a kind of sign-in screen and passes it to the scene component, hidden
 * from screen readers.
 */
import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { SceneComponent } from './scene.component';
import { signInScenes } from './sign-in-scenes';

/** The drawings of the sign-in screens. */
@Component({
  selector: 'app-auth-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SceneComponent],
  template: `
    @if (scene(); as scene) {
      <app-scene [scene]="scene" />
    }
  `,
  host: { class: 'auth-drawing block', 'aria-hidden': 'true' },
})
export class AuthDrawingComponent {
  readonly kind = input.required<'shop' | 'counter' | 'menu' | ''>();

  /**
   * A kind without a scene gives undefined, and the template then draws nothing.
   */
  protected readonly scene = computed(() => signInScenes[this.kind()]);
}
