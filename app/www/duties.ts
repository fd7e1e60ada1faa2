import { DutyKind } from './core/duties/duties';

/** What this device may still owe when a page ends, and who carries it out then: the service that keeps such duties. */
export const duties: Readonly<Record<string, DutyKind>> = {};
