import { DeskStatus } from '../../checks/desk';
import { DeskIconName } from './desk-icon.component';

export interface DeskState {
  /** For the colours of the desk. */
  look: 'desk-empty' | 'desk-locked' | 'desk-open' | 'desk-bill' | '';
  icon: DeskIconName | null;
  /** The key of the state in words. */
  text: string;
}

const states: Readonly<Record<number, DeskState>> = {
  [DeskStatus.free]: { look: 'desk-empty', icon: null, text: 'DESK_CONTEXT.EMPTY_TABLE' },
  [DeskStatus.held]: { look: 'desk-locked', icon: 'held', text: 'DESK_CONTEXT.TABLE_IN_USE' },
  [DeskStatus.ordered]: { look: 'desk-open', icon: 'ordered', text: 'DESK_CONTEXT.ACTIVE_CHECK' },
  [DeskStatus.printed]: { look: 'desk-bill', icon: 'printed', text: 'DESK_CONTEXT.CHECK_CLOSED' },
};

/** How a desk's status shows, wherever the desk is drawn. */
export const deskState = (status: number): DeskState => states[status] ?? { look: '', icon: null, text: '' };
