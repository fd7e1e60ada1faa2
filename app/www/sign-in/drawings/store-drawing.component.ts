import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { SceneComponent } from '../../shell/drawings/scene.component';
import { shopScene } from '../../shell/drawings/shop-front';

/** Only the first store of a page load is built before one's eyes; on the next screens it simply stands there. */
let builtBefore = false;

/** The business's own shop front, with its name on the board. */
@Component({
  selector: 'app-store-drawing',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SceneComponent],
  template: `<app-scene [scene]="scene()" />`,
  host: { class: 'block', '[class.no-intro]': 'noIntro' },
})
export class StoreDrawingComponent {
  readonly name = input.required<string>();
  readonly shutter = input.required<'open' | 'closed' | 'rising'>();
  readonly sign = input.required<'open' | 'closed' | undefined>();
  readonly sparkle = input.required<boolean>();
  readonly openLabel = input.required<string>();
  readonly closedLabel = input.required<string>();

  protected readonly noIntro = builtBefore;

  protected readonly scene = computed(() => {
    const sign = this.sign();
    const open = sign === 'open';
    return shopScene({
      name: shortName(this.name()),
      shutter: this.shutter(),
      sparkle: this.sparkle(),
      doorSign: sign && { open, text: open ? this.openLabel() : this.closedLabel() },
    });
  });

  constructor() {
    builtBefore = true;
  }
}

/** The board holds 15 characters. */
function shortName(name: string): string {
  const characters = [...name.trim()];
  return characters.length > 15 ? `${characters.slice(0, 14).join('')}…` : characters.join('');
}
