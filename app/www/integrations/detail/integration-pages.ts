import { Type } from '@angular/core';

/** The settings page of each service, by the last part of its address. */
export const INTEGRATION_PAGES: Readonly<Record<string, () => Promise<Type<unknown>>>> = {};
