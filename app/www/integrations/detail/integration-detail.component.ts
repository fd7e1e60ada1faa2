import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Type, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { INTEGRATION_PAGES } from './integration-pages';

/** Shows the settings page of the service that the address names; nothing for a name that no service has. */
@Component({
  selector: 'app-integration-detail',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [NgComponentOutlet],
  template: `
    @if (page(); as page) {
      <ng-container [ngComponentOutlet]="page" />
    }
  `,
  host: { class: 'flex min-h-0 flex-1 flex-col' },
})
export class IntegrationDetailComponent {
  protected readonly page = signal<Type<unknown> | null>(null);

  constructor() {
    const key = inject(ActivatedRoute).snapshot.paramMap.get('key')?.trim() ?? '';
    if (Object.hasOwn(INTEGRATION_PAGES, key))
      void INTEGRATION_PAGES[key]().then((page) => this.page.set(page));
  }
}
