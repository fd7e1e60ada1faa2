import { EnvironmentInjector, Signal, computed, inject, runInInjectionContext } from '@angular/core';
import { CanActivateFn } from '@angular/router';
import { firstValueFrom, from, timeout } from 'rxjs';
import { MenuService } from '../../core/menus/menu.service';
import { PermissionService } from '../../core/permissions/permission.service';
import { silently } from '../../core/requests/server-calls';
import { permissionGuard } from '../../core/session/guards';
import { TokenStorageService } from '../../core/session/token-storage.service';

const RIGHT = 'menu_duzenle';
const PATIENCE_MS = 5_000;

/**
 * A file writes new prices over the old ones, so it takes somebody who may change the menu. A business that sells nothing yet
 * has nothing to lose: its owner fills the menu before there is any staff to ask.
 */
export function mayImportMenu(): Signal<boolean> {
  const [menus, permissions] = [inject(MenuService), inject(PermissionService)];
  const storage = inject(TokenStorageService);
  return computed(() => permissions.holds(RIGHT) || menus.sellsNothing() || !storage.hasBusiness());
}

export const menuImportGuard: CanActivateFn = async () => {
  const [injector, menus, isAllowed] = [inject(EnvironmentInjector), inject(MenuService), mayImportMenu()];
  if (!isAllowed() && menus.state() !== 'known') {
    const reading = from(menus.fetchMenus(silently)).pipe(timeout(PATIENCE_MS));
    // Where nobody knows what the business sells, the right decides.
    await firstValueFrom(reading).catch(() => undefined);
  }
  return isAllowed() || runInInjectionContext(injector, permissionGuard(RIGHT));
};
