/*
 * Shows the upload of a menu spreadsheet and its progress, and offers a template to fill in. The
 * component provides its own MenuImport, so the state starts afresh with each screen and the
 * polling ends when the screen is destroyed. An effect watches the permission for as long as the
 * screen is open and leaves for the staff login once it is lost.
 */
import { Location } from '@angular/common';
import { ChangeDetectionStrategy, Component, computed, effect, inject } from '@angular/core';
import { Router } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { nativePlatform } from '../../core/native/native-app';
import { deployment } from '../../core/requests/environment';
import { AuthDrawingComponent } from '../../shell/drawings/auth-drawing.component';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { BackButtonComponent } from '../frame/back-button.component';
import { ScreenHeadingComponent } from '../frame/screen-heading.component';
import { SignInFrameComponent } from '../frame/sign-in-frame.component';
import { MenuImport } from './menu-import';
import { mayImportMenu } from './menu-import-guard';

const TEMPLATE = 'assets/templates/kavro-urun-sablonu.xlsx';

/** Takes the whole menu of a business as one spreadsheet. */
@Component({
  selector: 'app-product-import',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    AuthDrawingComponent,
    BackButtonComponent,
    LineIconComponent,
    ScreenHeadingComponent,
    SignInFrameComponent,
    TranslatePipe,
  ],
  providers: [MenuImport],
  templateUrl: './product-import.component.html',
  styleUrl: './product-import.component.css',
  host: { class: 'contents' },
})
export class ProductImportComponent {
  private readonly router = inject(Router);
  private readonly location = inject(Location);
  protected readonly menuImport = inject(MenuImport);

  /**
   * mayImportMenu() calls inject(), so it has to run while the component is being constructed.
   */
  private readonly isAllowed = mayImportMenu();
  protected readonly templateHref = TEMPLATE;
  protected readonly steps = ['STEP1', 'STEP2', 'STEP3'];
  protected readonly isRunning = computed(() => this.menuImport.job()?.status === 'running');
  /**
   * A finished job counts as 100 even if the server sends no percent, as in { status: 'finished',
   * basarili: 3 }. A failed one keeps the percent it came with, or shows 0.
   */
  protected readonly percent = computed(() => {
    const job = this.menuImport.job();
    return job?.status === 'finished' ? 100 : (job?.percent ?? 0);
  });

  constructor() {
    // Left open at a locked till, it would wait for anybody's file once the business sells something.
    effect(() => {
      // An upload under way or already taken holds the screen open, since the import itself can
      // fill the menu and so end the permission. After a failed upload both are false, and the
      // permission decides again.
      const isInUse = this.menuImport.uploading() || this.menuImport.hasImported();
      if (!isInUse && !this.isAllowed()) void this.router.navigateByUrl('/login/personel');
    });
  }

  protected back(): void {
    // A length of 1 means that the screen was opened directly and there is nothing to go back to.
    if (history.length > 1) this.location.back();
    else void this.router.navigateByUrl('/login/personel');
  }

  /** The phone app keeps no downloads, but its browser does. */
  protected downloadTemplate(event: Event): void {
    if (nativePlatform() === 'web') return;
    event.preventDefault();
    window.open(`${deployment.publicWebUrl}/${TEMPLATE}`, '_blank', 'noopener');
  }
}
