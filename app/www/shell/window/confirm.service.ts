import { Injectable, signal } from '@angular/core';

export interface Question {
  title: string;
  text?: string;
  /** The button that goes ahead. */
  confirm: string;
  cancel?: string;
  /** Colours the button that goes ahead as dangerous. */
  danger?: boolean;
}

/** Asks before something that cannot be undone. One question at a time; a newer one answers the older with no. */
@Injectable({ providedIn: 'root' })
export class ConfirmService {
  private readonly open = signal<(Question & { answer: (yes: boolean) => void }) | null>(null);
  readonly question = this.open.asReadonly();

  ask(question: Question): Promise<boolean> {
    this.answer(false);
    return new Promise((resolve) => this.open.set({ ...question, answer: resolve }));
  }

  answer(yes: boolean): void {
    const question = this.open();
    this.open.set(null);
    question?.answer(yes);
  }
}
