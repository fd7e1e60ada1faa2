import { Injectable } from '@angular/core';

/** The language of the interface and of the receipts, with the vocabulary of the business's sector. */
@Injectable({ providedIn: 'root' })
export class LanguageService {
  async refreshSector(): Promise<void> {}
}
