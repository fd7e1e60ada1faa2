import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { Scene } from './scene';

/**
 * Draws a scene as wide as its container. Within an element of the class "on-primary" it takes the colours that
 * show on a ground in the primary colour.
 */
@Component({
  selector: 'app-scene',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    @for (scene of [scene()]; track scene.name) {
      <svg [attr.viewBox]="'0 0 ' + scene.width + ' ' + scene.height">
        @for (part of scene.parts; track part.name) {
          <g [attr.class]="part.enter" [style.--at]="(part.at ?? 0) + 'ms'">
            <g [attr.class]="part.motion">
              @for (shape of part.shapes; track $index) {
                <path [attr.class]="shape[0]" [attr.d]="shape[1]" pathLength="1" />
              }
              @if (part.label; as label) {
                <text
                  [attr.class]="label.paint"
                  [attr.x]="label.x"
                  [attr.y]="label.y"
                  [style.font-size.px]="label.size ?? 13"
                >
                  {{ label.text }}
                </text>
              }
            </g>
          </g>
        }
      </svg>
    }
  `,
  styleUrl: './scene.component.css',
  host: { 'aria-hidden': 'true' },
})
export class SceneComponent {
  readonly scene = input.required<Scene>();
}
