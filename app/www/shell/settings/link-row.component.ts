/*
 * Draws a settings row that can be pressed, as a router link when `link` is set and as a button
 * otherwise. The row stands once in a template that both branches render, because projected
 * content can have only one place. Icon, title and text come from the inputs inherited from
 * `SettingsRow`.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { LineIconComponent } from '../drawings/line-icon.component';
import { SettingsRow, SettingsRowComponent } from './settings-row.component';

/** Leads on: to the page at `link`, or to whatever opens when it is `pressed`. Its content is the value of now. */
@Component({
  selector: 'app-link-row',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [LineIconComponent, NgTemplateOutlet, RouterLink, SettingsRowComponent],
  template: `
    <ng-template #row>
      <app-settings-row [icon]="icon()" [title]="title()" [text]="text()" [warns]="warns()">
        <span class="min-w-0 truncate font-semibold"><ng-content /></span>
        <app-line-icon name="forward" class="text-muted size-5" />
      </app-settings-row>
    </ng-template>
    @if (link(); as link) {
      <a class="active:bg-base-200 block" [routerLink]="link"><ng-container [ngTemplateOutlet]="row" /></a>
    } @else {
      <button
        type="button"
        class="active:bg-base-200 block w-full"
        [disabled]="disabled()"
        (click)="pressed.emit()"
      >
        <ng-container [ngTemplateOutlet]="row" />
      </button>
    }
  `,
  host: { class: 'block' },
})
export class LinkRowComponent extends SettingsRow {
  readonly link = input('');
  /**
   * The bare attribute `disabled` counts as true. It acts on the button alone; a row with a `link`
   * ignores it.
   */
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Something is missing behind it. */
  readonly warns = input(false);
  /**
   * Comes from the button only, not from a row that has a `link`.
   */
  readonly pressed = output<void>();
}
