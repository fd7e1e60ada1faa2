/*
 * Lays out the data for a help window about shortcuts, worked out once when the component is
 * created. The lists come from shortcut-lists with the modifier key of this computer filled in,
 * and the shapes from the floor catalogue; closing is only reported through an output.
 */
import { ChangeDetectionStrategy, Component, output } from '@angular/core';
import { NgTemplateOutlet } from '@angular/common';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../shell/widgets/window-header.component';
import { WindowComponent } from '../../shell/window/window.component';
import { TABLE_SHAPES } from '../floor/floor-catalogue';
import { isGesture, isSymbol, isTouch, keyboardShortcuts, modKey, pointerShortcuts } from './shortcut-lists';

/** Everything that the hands can do on the drawing, by keyboard, mouse and finger. */
@Component({
  selector: 'app-shortcut-help',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    LineIconComponent,
    NgTemplateOutlet,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  templateUrl: './shortcut-help.component.html',
  styleUrl: './shortcut-help.component.css',
})
export class ShortcutHelpComponent {
  readonly closed = output<void>();

  protected readonly keyboard = keyboardShortcuts(modKey());
  protected readonly pointer = pointerShortcuts(modKey());
  /**
   * Turkish rules keep the dotted letter: "i" becomes "İ", where the plain upper case would give
   * "I".
   */
  protected readonly shapes = Object.values(TABLE_SHAPES).map(({ label, shortcut }) => ({
    label,
    key: shortcut.toLocaleUpperCase('tr'),
  }));
  /**
   * A template reaches only members of its class, hence these three fields. A part can pass two
   * tests: G_PINCH is a gesture and a touch.
   */
  protected readonly isGesture = isGesture;
  protected readonly isTouch = isTouch;
  protected readonly isSymbol = isSymbol;
}
