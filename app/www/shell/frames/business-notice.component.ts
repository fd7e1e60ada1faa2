/*
 * Shows two messages from the stored business record: the first in a dialog that opens by itself,
 * the second in a band that can be opened in the same dialog. What the dialog shows is held in
 * dialogText, and closing it marks the first message as read in the session storage.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { TranslatePipe } from '../../core/languages/translations';
import { Rest } from '../../core/session/session-records';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { LineIconComponent } from '../drawings/line-icon.component';
import { megaphone } from '../drawings/megaphone-scene';
import { SceneComponent } from '../drawings/scene.component';
import { WindowHeaderComponent } from '../widgets/window-header.component';
import { WindowComponent } from '../window/window.component';

/**
 * The value kept is the text of the message last read, so a message with another text opens again.
 */
const BUSINESS_WARN_SEEN_KEY = 'kavro.business_warn_seen';

/**
 * What the system's maker tells the business: one message that opens by itself until somebody has read it in
 * this window, and one that stands as a band above the screen as long as it holds.
 */
@Component({
  selector: 'app-business-notice',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [TranslatePipe, LineIconComponent, SceneComponent, WindowHeaderComponent, WindowComponent],
  templateUrl: './business-notice.component.html',
  host: { class: 'contents' },
})
export class BusinessNoticeComponent {
  private readonly storage = inject(TokenStorageService);
  protected readonly scene = megaphone;

  protected readonly bandText = computed(() => messageOf(this.storage.getRest(), 'warn2', 'warn_msg2'));
  /**
   * Null means that the dialog is closed.
   */
  protected readonly dialogText = signal<string | null>(null);

  constructor() {
    // This check runs once, when the component is made; a message stored later does not open by
    // itself until the component is made anew.
    const message = this.firstMessage();
    if (message && message !== readSeen()) this.dialogText.set(message);
  }

  protected openBand(): void {
    this.dialogText.set(this.bandText());
  }

  protected close(): void {
    const message = this.firstMessage();
    // Closing the band's text must not mark the first message as read, hence the comparison with
    // what was shown.
    if (message && message === this.dialogText()) writeSeen(message);
    this.dialogText.set(null);
  }

  private firstMessage(): string {
    return messageOf(this.storage.getRest(), 'warn', 'warn_msg');
  }
}

function messageOf(rest: Rest | null, flag: string, field: string): string {
  // The flag has to be exactly true; 1 or "true" gives no message, and neither does a field that
  // is not a string.
  const text = rest?.[flag] === true ? rest[field] : '';
  return typeof text === 'string' ? text.trim() : '';
}

function readSeen(): string | null {
  try {
    return sessionStorage.getItem(BUSINESS_WARN_SEEN_KEY);
  } catch {
    // A browser that denies access to the storage throws here; the message then counts as unread.
    return null;
  }
}

function writeSeen(message: string): void {
  try {
    sessionStorage.setItem(BUSINESS_WARN_SEEN_KEY, message);
  } catch {
    // The message then opens again with the next screen.
  }
}
