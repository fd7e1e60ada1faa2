import { inject } from '@angular/core';
import { MenuRefreshService } from './core/menus/menu-refresh.service';
import { SessionStore } from './core/session/session-stores';
import { CablePrintersService } from './devices/printers/cable-printers.service';

/** What starts and stops with a session, in this order. */
export const sessionStores = (): SessionStore[] => [inject(MenuRefreshService), inject(CablePrintersService)];
