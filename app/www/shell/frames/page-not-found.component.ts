/*
 * Shows a fixed card for an address that leads nowhere: the number, a translated title and
 * explanation, and a way back to the tables. It keeps no state.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';

/**
 * The template brings its own `main`, so a frame around it that has one too would give the page
 * two.
 */
@Component({
  selector: 'app-page-not-found',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe],
  template: `
    <main class="card flex w-full max-w-md flex-col items-center gap-3 p-10 text-center">
      <p class="text-primary figures text-6xl font-bold">404</p>
      <h1 class="text-xl font-bold">{{ 'ERRORS.PAGE_NOT_FOUND_TITLE' | translate }}</h1>
      <p class="text-muted">{{ 'ERRORS.PAGE_NOT_FOUND_DESC' | translate }}</p>
      <!-- A plain link: the pages load afresh, which also helps when an old tab meets a new version. -->
      <a href="/orders/table" class="btn btn-primary btn-large mt-4 w-full">{{
        'ERRORS.BACK_HOME' | translate
      }}</a>
    </main>
  `,
  host: { class: 'grid min-h-0 flex-1 place-items-center p-6' },
})
export class PageNotFoundComponent {}
