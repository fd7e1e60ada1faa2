/*
 * Looks up the key from the address in the catalogue, loads that service's page and draws it. The
 * result goes into a signal as a list of one or none, which the template tracks by key, so a new
 * key builds the page afresh even where the component is the same.
 */
import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Type, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map, switchMap } from 'rxjs';
import { INTEGRATION_CATALOGUE } from '../catalogue';

/** Shows the settings page of the service that the address names; nothing for a name that no service has. */
@Component({
  selector: 'app-integration-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [NgComponentOutlet],
  template: `
    <!-- Some services share a page, and each gets one of its own. -->
    @for (shown of page(); track shown.key) {
      <ng-container [ngComponentOutlet]="shown.page" />
    }
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class IntegrationDetailComponent {
  /** One, or none. */
  protected readonly page = signal<readonly { key: string; page: Type<unknown> }[]>([]);

  constructor() {
    inject(ActivatedRoute)
      .paramMap.pipe(
        map((params) => params.get('key')?.trim() ?? ''),
        switchMap(async (key) => {
          // If the address changes during loading, `switchMap` drops the earlier result, so a slow
          // import can't replace the newer page.
          const service = INTEGRATION_CATALOGUE.find((entry) => entry.key === key);
          return service ? [{ key, page: await service.page() }] : [];
        }),
        takeUntilDestroyed(),
      )
      .subscribe((page) => this.page.set(page));
  }
}
