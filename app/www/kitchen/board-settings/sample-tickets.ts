/*
 * Builds fixed tickets for the previews, with each label doubling as the id.
 */
import { BoardTicket } from '../board/tickets';

const sample = (...labels: string[]): BoardTicket[] => labels.map((label) => ({ id: label, label }));

/** What the previews show. */
export const samplePreparing = sample('A4', '12', '7', 'B2', '15');
export const sampleReady = sample('A1', '9');
