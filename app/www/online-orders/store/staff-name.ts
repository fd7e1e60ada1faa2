import { textOf } from '../../core/records/server-record';
import { TokenStorageService } from '../../core/session/token-storage.service';

/** Who has dealt with what a guest asked for, as the business's other devices read it. */
export function staffNameOf(storage: TokenStorageService): string {
  const member = storage.getPersonnel();
  return textOf(member?.email) || textOf(member?.name) || storage.getUserName().trim();
}
