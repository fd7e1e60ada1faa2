import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { Translations } from '../../core/languages/translations';
import { Toasts } from '../../core/toasts/toasts';
import { Desk } from '../../checks/desk';
import { DeskActionsService } from '../desks/desk-actions.service';
import { CloseOption, QuickCloseResult } from '../desks/quick-close';

const CLOSED_MS = 900;
/** The table opens meanwhile. */
const READING_MS = 12_000;

type Phase = 'closing' | 'closed';

/** Closes desks with one tap. It goes on, and shows where the desk is drawn, when the menu has long gone. */
@Injectable({ providedIn: 'root' })
export class DeskClosingService {
  private readonly actions = inject(DeskActionsService);
  private readonly router = inject(Router);
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private readonly phases = signal<Readonly<Record<string, Phase | undefined>>>({});

  /** "closed" is for a moment only, so that the person sees which desk it was. */
  phaseOf(deskId: string): Phase | undefined {
    return this.phases()[deskId];
  }

  async close(desk: Desk, option: CloseOption): Promise<void> {
    if (this.phaseOf(desk._id) === 'closing') return;
    const { url } = this.router;
    this.enter(desk._id, 'closing');
    const failed: QuickCloseResult = { ok: false, message: '' };
    const { ok, message, isTold, deskId } = await this.actions.closeWith(desk, option).catch(() => failed);
    this.enter(desk._id, ok ? 'closed' : undefined);
    if (ok)
      setTimeout(() => {
        if (this.phaseOf(desk._id) === 'closed') this.enter(desk._id, undefined);
      }, CLOSED_MS);
    if (isTold) return;
    if (ok) this.sayClosed(desk, option);
    else if (deskId) this.toasts.warning(message, { duration: READING_MS });
    else this.toasts.error(message || this.translations.text('DESK_QUICK_CLOSE.CLOSE_FAILED'));
    // Whoever has gone on meanwhile is not fetched back.
    if (deskId && this.router.url === url) await this.actions.open(desk);
  }

  private sayClosed(desk: Desk, { label: method }: CloseOption): void {
    const name = desk.name || this.translations.text('TABLES.TABLE');
    this.toasts.success(this.translations.text('DESK_QUICK_CLOSE.CLOSED_WITH', { name, method }));
  }

  private enter(deskId: string, phase: Phase | undefined): void {
    this.phases.update((phases) => ({ ...phases, [deskId]: phase }));
  }
}
