import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  untracked,
} from '@angular/core';
import { NgxSonnerToaster, toastState } from 'ngx-sonner';
import { Translations } from '../../core/languages/translations';
import { isPublicScreen } from '../../core/session/public-screens';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { UNTIL_DISMISSED, forgetToasts, showToastsOf } from '../../core/toasts/lasting-toasts';
import { currentUrl } from '../frames/current-url';

/** The place of all toasts, at the top centre; the root component holds the one instance. */
@Component({
  selector: 'app-toaster',
  changeDetection: ChangeDetectionStrategy.OnPush,
  encapsulation: ViewEncapsulation.None,
  imports: [NgxSonnerToaster],
  template: `
    <ngx-sonner-toaster
      position="top-center"
      offset="calc(var(--page-top, 0px) + 16px)"
      [visibleToasts]="4"
      [duration]="5000"
      [expand]="isAsking()"
      closeButton
    />
  `,
  styleUrl: './toaster.component.css',
  host: { '[class.before-guests]': 'isBeforeGuests()' },
})
export class ToasterComponent {
  private readonly url = currentUrl();
  protected readonly isBeforeGuests = computed(() => isPublicScreen(this.url()));
  /** What waits for somebody, or has a button, stays within reach below whatever is said meanwhile; else only the latest is shown. */
  protected readonly isAsking = computed(() =>
    toastState
      .toasts()
      .some(({ action, duration, position }) => !position && (action || duration === UNTIL_DISMISSED)),
  );
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    const translations = inject(Translations);
    const storage = inject(TokenStorageService);

    // The facility forgets what was shown before it stood, such as the notice of a start without network.
    const early = toastState.toasts();
    afterNextRender(() => [...early].reverse().forEach((each) => toastState.addToast(each)));

    forgetToasts();
    effect(() => {
      const business = storage.getRestId();
      toastState.toasts();
      untracked(() => showToastsOf(business));
    });

    // What appears under a resting pointer is not being read yet: it would stay there, over the button just pressed.
    this.element.addEventListener('mouseenter', (event) => event.stopPropagation(), true);

    // It names its parts in English only.
    afterRenderEffect(() => {
      if (!toastState.toasts().length) return;
      const close = translations.text('COMMON.CLOSE');
      this.element
        .querySelector('section')
        ?.setAttribute('aria-label', translations.text('NAV.NOTIFICATIONS'));
      for (const button of this.element.querySelectorAll('[data-close-button]'))
        button.setAttribute('aria-label', close);
      // What lies in its list is an entry by itself, and read aloud all the same.
      for (const entry of this.element.querySelectorAll('[data-sonner-toast]')) {
        entry.removeAttribute('role');
        entry.parentElement!.role = 'none';
        entry.closest('ol')!.role = 'list';
      }
    });
  }
}
