/*
 * Hands the entries computed by DeskActionList to the template and runs the one that was chosen.
 * The list decides what is offered and what an entry does; the one state kept here is whether the
 * menu is open, which a resize of the window and each run set back to false.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { AppNumberPipe } from '../../core/formats/app-number.pipe';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { LayoutService } from '../../shell/layout/layout.service';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { WindowComponent } from '../../shell/window/window.component';
import { DeskAction, DeskActionList } from './desk-action-list';

/** What can be done with the whole desk: in a row where there is room, else behind three dots. */
@Component({
  selector: 'app-desk-actions',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AppNumberPipe,
    IconButtonComponent,
    LineIconComponent,
    NgTemplateOutlet,
    TranslatePipe,
    WindowComponent,
  ],
  templateUrl: './desk-actions.component.html',
  styleUrl: './desk-actions.component.css',
  host: { '(window:resize)': 'mobileActionMenuOpen.set(false)' },
})
export class DeskActionsComponent {
  protected readonly layout = inject(LayoutService);
  protected readonly list = inject(DeskActionList);

  protected readonly mobileActionMenuOpen = signal(false);

  protected run(action: DeskAction): void {
    // Closed first, so the menu is out of the way before an action opens a window. What run()
    // returns is not awaited: an entry shows its progress through isBusy in the list.
    this.mobileActionMenuOpen.set(false);
    action.run();
  }
}
