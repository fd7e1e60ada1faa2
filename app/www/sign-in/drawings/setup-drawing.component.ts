/*
 * Chooses a drawing by kind: the store has a component of its own, while the other kinds resolve
 * to a Scene that app-scene draws. A kind or sector without a scene leaves the host empty.
 */
import { ChangeDetectionStrategy, Component, computed, input, numberAttribute } from '@angular/core';
import { SceneComponent } from '../../shell/drawings/scene.component';
import { desksScene, sectorScenes, setupScenes } from './setup-scenes';
import { StoreDrawingComponent } from './store-drawing.component';

/** The drawings of the onboarding screens. */
@Component({
  selector: 'app-setup-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SceneComponent, StoreDrawingComponent],
  template: `
    @if (kind() === 'store') {
      <app-store-drawing
        [name]="name()"
        [shutter]="shutter()"
        [sign]="sign()"
        [sparkle]="sparkle()"
        [openLabel]="openLabel()"
        [closedLabel]="closedLabel()"
      />
    } @else if (scene(); as scene) {
      <app-scene [scene]="scene" />
    }
  `,
  host: { class: 'block', 'aria-hidden': 'true' },
})
export class SetupDrawingComponent {
  readonly kind = input.required<'store' | 'envelope' | 'sector' | 'desks' | 'keypad' | 'megaphone'>();

  /**
   * This input and the five after it are passed on to the store drawing and have no effect on
   * other kinds.
   */
  readonly name = input('');
  readonly shutter = input<'open' | 'closed' | 'rising'>('open');
  readonly sign = input<'open' | 'closed'>();
  readonly sparkle = input(false);
  readonly openLabel = input('AÇIK');
  readonly closedLabel = input('KAPALI');

  /** "restoran", "kafe", "magaza", "kozmetik" or "guzellik". */
  readonly sector = input('restoran');

  /** "koltuk" draws chairs, anything else desks. */
  readonly unit = input('masa');
  /**
   * An attribute value that is no number becomes NaN, which layOutDesks treats as one desk.
   */
  readonly count = input(1, { transform: numberAttribute });

  /**
   * For 'store' this finds nothing in setupScenes, which does no harm, as the template takes its
   * store branch first.
   */
  protected readonly scene = computed(() => {
    if (this.kind() === 'sector') return sectorScenes[this.sector()];
    if (this.kind() === 'desks') return desksScene(this.count(), this.unit() === 'koltuk');
    return setupScenes[this.kind()];
  });
}
