/*
 * Asks for the details of the business, handing the shared entries and the logo to its template;
 * the component provides neither itself, so both come from an injector above it and keep their
 * values when the owner leaves the step and returns.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { TextFieldComponent } from '../../../shell/widgets/text-field.component';
import { ScreenHeadingComponent } from '../../frame/screen-heading.component';
import { SetupEntries } from '../setup-entries';
import { SetupLogo } from '../setup-logo';

@Component({
  selector: 'app-info-step',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, ScreenHeadingComponent, TextFieldComponent, TranslatePipe],
  templateUrl: './info-step.component.html',
  styleUrls: ['../../frame/form.css', './info-step.component.css'],
})
export class InfoStepComponent {
  protected readonly entries = inject(SetupEntries);
  protected readonly logo = inject(SetupLogo);
}
