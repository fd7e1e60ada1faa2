import { ComponentRef, Directive, EnvironmentInjector, Injectable } from '@angular/core';
import {
  ActivatedRoute,
  ActivatedRouteSnapshot,
  BaseRouteReuseStrategy,
  DetachedRouteHandle,
  NavigationEnd,
  ResolveEnd,
  Route,
  Router,
  RouterOutlet,
  destroyDetachedRouteHandle,
} from '@angular/router';
import { topWindow } from '../window/window-stack';

/** A kept screen that has something to do when it is shown again. */
export interface ComesBack {
  comesBack(): void;
}

/**
 * Staff go from the tables to an order and back a hundred times an evening. What a route's `keptBehind` names is the address
 * of a screen behind which this one stays in the document: there it is found again as it was, neither made nor laid out anew.
 */
@Injectable({ providedIn: 'root' })
export class KeptScreens extends BaseRouteReuseStrategy {
  private readonly kept = new Map<Route | null, DetachedRouteHandle>();
  private goingTo = '';

  follow(router: Router): void {
    router.events.subscribe((event) => {
      if (event instanceof ResolveEnd) this.goingTo = event.urlAfterRedirects;
      if (event instanceof NavigationEnd) this.dropOthers();
    });
  }

  override shouldDetach({ routeConfig }: ActivatedRouteSnapshot): boolean {
    // An open window, such as a table's menu, goes with its screen: it would lie over the next one.
    return this.isBehind(routeConfig) && !topWindow();
  }

  override store({ routeConfig }: ActivatedRouteSnapshot, screen: DetachedRouteHandle | null): void {
    if (screen) this.kept.set(routeConfig, screen);
    else this.kept.delete(routeConfig);
  }

  override shouldAttach({ routeConfig }: ActivatedRouteSnapshot): boolean {
    return this.kept.has(routeConfig);
  }

  override retrieve({ routeConfig }: ActivatedRouteSnapshot): DetachedRouteHandle | null {
    return this.kept.get(routeConfig) ?? null;
  }

  /** Whoever has locked the till, or gone elsewhere, does not come back to them. */
  private dropOthers(): void {
    for (const [route, screen] of this.kept) {
      if (this.isBehind(route)) continue;
      this.kept.delete(route);
      destroyDetachedRouteHandle(screen);
    }
  }

  private isBehind(route: Route | null): boolean {
    const front = route?.data?.['keptBehind'] as string | undefined;
    return !!front && this.goingTo.startsWith(front);
  }
}

/** Leaves kept screens where they are. The router's own outlet takes them out of the document, and with it their layout. */
@Directive({ selector: '[appScreenOutlet]' })
export class ScreenOutlet extends RouterOutlet {
  override activateWith(route: ActivatedRoute, injector: EnvironmentInjector): void {
    super.activateWith(route, injector);
    const { location } = this['activated'] as ComponentRef<unknown>;
    (location.nativeElement as HTMLElement).classList.add('screen');
  }

  override detach(): ComponentRef<unknown> {
    const screen = this['activated'] as ComponentRef<unknown>;
    this['activated'] = null;
    screen.changeDetectorRef.detach();
    hide(screen, true);
    return screen;
  }

  override attach(screen: ComponentRef<unknown>, route: ActivatedRoute): void {
    this['activated'] = screen;
    this['_activatedRoute'] = route;
    screen.changeDetectorRef.reattach();
    hide(screen, false);
    (screen.instance as Partial<ComesBack>).comesBack?.();
  }
}

function hide({ location }: ComponentRef<unknown>, isHidden: boolean): void {
  const element = location.nativeElement as HTMLElement;
  element.classList.toggle('kept-behind', isHidden);
  element.ariaHidden = isHidden ? 'true' : null;
}
