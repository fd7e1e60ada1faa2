/*
 * Frames the current question and ties the browser's history to the wizard. `SetupSteps` decides
 * where the owner goes; the component reacts to its `step` signal by scrolling back to the top,
 * and turns a press of the browser's back button into a step back. Both the scrolling and the
 * focus work on elements that the template must name `question` and `scroller`.
 */
import { Location } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  effect,
  inject,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { focusWrongField } from '../../shell/widgets/focus-wrong-field';
import { topWindow } from '../../shell/window/window-stack';
import { SetupDrawingComponent } from '../drawings/setup-drawing.component';
import { LogOutButtonComponent } from './log-out-button.component';
import { SetupEntries } from './setup-entries';
import { SETUP_STEPS, SetupSteps } from './setup-steps';
import { InfoStepComponent } from './steps/info-step.component';
import { LayoutStepComponent } from './steps/layout-step.component';
import { PinStepComponent } from './steps/pin-step.component';
import { ReviewStepComponent } from './steps/review-step.component';
import { SectorStepComponent } from './steps/sector-step.component';

/** The frame of the five questions: how far the owner is, the question, and the way on and back. */
@Component({
  selector: 'app-setup-wizard',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    InfoStepComponent,
    LayoutStepComponent,
    LineIconComponent,
    LogOutButtonComponent,
    PinStepComponent,
    ReviewStepComponent,
    SectorStepComponent,
    SetupDrawingComponent,
    TranslatePipe,
  ],
  templateUrl: './setup-wizard.component.html',
  styleUrls: ['../frame/split.css', './setup-wizard.component.css'],
})
export class SetupWizardComponent {
  protected readonly steps = inject(SetupSteps);
  protected readonly entries = inject(SetupEntries);
  protected readonly flow = SETUP_STEPS;
  private readonly question = viewChild.required<ElementRef<HTMLElement>>('question');
  private readonly scroller = viewChild.required<ElementRef<HTMLElement>>('scroller');

  constructor() {
    this.followWayBack(inject(Location));
    effect(() => {
      // Read for its dependency alone: without this line a change of step would not run the effect
      // again.
      this.steps.step();
      for (const part of [this.question(), this.scroller()]) part.nativeElement.scrollTop = 0;
    });
  }

  protected next(): void {
    this.steps.next();
    // Comes after `steps.next()`, because that call is what marks a blank name as wrong.
    focusWrongField(this.question().nativeElement);
  }

  /** The way back of a browser or a phone leads to the question before, not out of the wizard. */
  private followWayBack(location: Location): void {
    // Pushes the current address once more, so that the next press of back uses up this entry and
    // the page stays.
    const stay = () => location.go(location.path());
    const followed = location.subscribe(() => {
      // An open window takes the press first, and the question behind it stays where it is.
      const window = topWindow();
      if (window) window.dismiss();
      else this.steps.back();
      // The press has used up the pushed entry, so another is needed to catch the next one. At the
      // welcome none is added, and back leaves as usual.
      if (this.steps.step() !== 'welcome') stay();
    });
    inject(DestroyRef).onDestroy(() => followed.unsubscribe());
    stay();
  }
}
