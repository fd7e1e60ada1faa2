/*
 * Draws a bar for the desktop window from what the bridge in `window.desktopApi` reports, and
 * sends the theme's colours back through it. The state is read once at the start and again after a
 * resize; full-screen changes come as events too. It also sets classes on the root element, where
 * styles beyond this component can use them. Without the bridge the constructor stops early,
 * `active` stays false and the template is empty.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ViewEncapsulation,
  computed,
  inject,
  signal,
} from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { toHexColor } from '../themes/hex-color';

const RESIZE_PAUSE_MS = 150;

/**
 * Takes the place of the desktop window's title bar, which the shell leaves out: the window is moved by it, and
 * the shell's own window buttons beside it keep the colours of the theme. Elsewhere it is nothing.
 */
@Component({
  selector: 'app-window-bar',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [TranslatePipe],
  template: `
    @if (active() && !fullscreen()) {
      <div class="window-bar" [attr.data-platform]="platform()">
        <p>
          <b>KAVRO</b>
          @if (restName()) {
            · {{ restName() }}
          }
        </p>
        @if (platform() !== 'darwin') {
          <button
            type="button"
            [attr.aria-label]="'WINDOW_BAR.FULLSCREEN' | translate"
            [title]="'WINDOW_BAR.FULLSCREEN' | translate"
            (click)="toggleFullScreen()"
          >
            <svg viewBox="0 0 16 16" aria-hidden="true">
              <path d="M2.5 6V2.5H6M10 2.5h3.5V6M13.5 10v3.5H10M6 13.5H2.5V10" />
            </svg>
          </button>
        }
      </div>
    }
  `,
  styleUrl: './window-bar.component.css',
})
export class WindowBarComponent {
  private readonly api = window.desktopApi?.windowBar;
  private readonly storage = inject(TokenStorageService);

  protected readonly active = signal(false);
  protected readonly platform = signal('');
  protected readonly fullscreen = signal(false);
  /**
   * Without a name, or with one of blanks only, this is empty and the template leaves out the dot
   * before it.
   */
  protected readonly restName = computed(() => this.storage.getRest()?.name?.trim() ?? '');

  constructor() {
    if (!this.api) return;
    const ended = inject(DestroyRef);
    // The colours wait for the state, since `pushBarColors` sends nothing while the platform is
    // unknown.
    void this.readState().then(() => this.pushBarColors());
    ended.onDestroy(this.api.onFullScreenChanged((fullscreen) => this.setFullScreen(fullscreen)));

    let pause: ReturnType<typeof setTimeout>;
    const onResize = () => {
      // Each resize event starts the pause anew, so a drag ends in one read, 150 ms after its last
      // event.
      clearTimeout(pause);
      pause = setTimeout(() => void this.readState(), RESIZE_PAUSE_MS);
    };
    window.addEventListener('resize', onResize);
    ended.onDestroy(() => {
      clearTimeout(pause);
      window.removeEventListener('resize', onResize);
    });

    // `setFullScreen` changes the class of the same element, so it leads here too; sending colours
    // changes no class, so this does not run in circles.
    const theme = new MutationObserver(() => requestAnimationFrame(() => this.pushBarColors()));
    theme.observe(document.documentElement, { attributeFilter: ['data-theme', 'class'] });
    ended.onDestroy(() => theme.disconnect());
  }

  protected toggleFullScreen(): void {
    // The signal is left alone here; it follows when the bridge reports the change.
    this.api?.toggleFullScreen();
  }

  private async readState(): Promise<void> {
    const state = await this.api?.info().catch(() => null); // The shell is closing.
    // A failed read keeps the last known state.
    if (!state) return;
    this.platform.set(state.platform);
    this.active.set(true);
    this.setFullScreen(state.fullscreen);
  }

  private setFullScreen(fullscreen: boolean): void {
    this.fullscreen.set(fullscreen);
    document.documentElement.classList.add('desktop-bar');
    document.documentElement.classList.toggle('desktop-fullscreen', fullscreen);
  }

  private pushBarColors(): void {
    if (!this.platform() || this.platform() === 'darwin') return; // macOS draws its own buttons.
    const style = getComputedStyle(document.documentElement);
    const color = toHexColor(style.getPropertyValue('--color-base-200'));
    const symbolColor = toHexColor(style.getPropertyValue('--color-base-content'));
    // Sent as a pair or not at all, so that symbols do not end up on a background from another
    // theme.
    if (color && symbolColor) this.api?.setColors({ color, symbolColor });
  }
}
