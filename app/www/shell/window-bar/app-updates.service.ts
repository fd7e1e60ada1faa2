/*
 * Raises one toast per new app version, from one of two sources. With a desktop bridge it listens
 * for a downloaded version and also asks for one that is already there; else, in a native app, it
 * asks the store at the start and on resume, at most once in six hours. Both paths pass
 * `markNotified`, which compares with the last version kept on the device, so that neither repeats
 * itself. In a plain browser it does nothing.
 */
import { Injectable, inject } from '@angular/core';
import { Translations } from '../../core/languages/translations';
import { AppPlugin, nativePlatform, nativePlugin } from '../../core/native/native-app';
import { deployment } from '../../core/requests/environment';
import { keepOnDevice, readFromDevice } from '../../core/storage/device-storage';
import { Toasts } from '../../core/toasts/toasts';

const STORE_CHECK_INTERVAL_MS = 6 * 60 * 60 * 1000;
const UPDATE_NOTIFIED_KEY = 'kavro_update_notified';
const UPDATE_TOAST_ID = 'app-update';
const UPDATE_AVAILABLE = 2;

interface StoreUpdate {
  updateAvailability: number;
  availableVersionName?: string;
  availableVersionCode?: string;
  immediateUpdateAllowed?: boolean;
}

interface AppUpdatePlugin {
  getAppUpdateInfo(options?: { country: string }): Promise<StoreUpdate>;
  performImmediateUpdate(): Promise<unknown>;
  openAppStore(options?: { appId: string }): Promise<void>;
}

/**
 * Tells once about each new version: on the desktop when it has been downloaded, in the phone app when the
 * store offers it. A check that fails is silent; the next one tells.
 */
@Injectable({ providedIn: 'root' })
export class AppUpdatesService {
  private readonly toasts = inject(Toasts);
  private readonly translations = inject(Translations);
  private started = false;
  /**
   * Minus infinity makes the first check due whatever the clock says.
   */
  private lastStoreCheck = -Infinity;

  start(): void {
    if (this.started) return;
    this.started = true;
    const desktop = window.desktopApi?.updates;
    if (desktop) {
      // Listening comes before asking, so a download that ends in between is not missed; if both
      // report it, `markNotified` lets one through.
      desktop.onReady((version) => this.showDesktopDownloaded(version));
      desktop.getReady().then(
        (version) => version && this.showDesktopDownloaded(version),
        () => undefined,
      );
    } else if (nativePlatform() !== 'web') {
      void this.checkStore();
      nativePlugin<AppPlugin>('App')?.addListener('resume', () => void this.checkStore());
    }
  }

  private showDesktopDownloaded(version: string): void {
    if (!markNotified(version)) return;
    this.toasts.info(this.translations.text('APP_UPDATE.READY_TITLE'), {
      id: UPDATE_TOAST_ID,
      description: this.translations.text('APP_UPDATE.READY_TEXT'),
      duration: 8000,
    });
  }

  private async checkStore(): Promise<void> {
    if (Date.now() - this.lastStoreCheck < STORE_CHECK_INTERVAL_MS) return;
    // Noted before the first await, so a resume during a running check starts no second one. A
    // failed check counts too: the next waits the full six hours.
    this.lastStoreCheck = Date.now();
    try {
      const store = nativePlugin<AppUpdatePlugin>('AppUpdate');
      if (!store || !(await isStoreBuild())) return;
      const update = await store.getAppUpdateInfo(nativePlatform() === 'ios' ? { country: 'TR' } : undefined);
      if (update.updateAvailability !== UPDATE_AVAILABLE) return;
      // Comes after the availability check, so a version is not noted before there is something to
      // tell. An empty name gives way to the code, and without both the word 'new' is kept.
      if (!markNotified(update.availableVersionName || update.availableVersionCode || 'new')) return;
      this.toasts.info(this.translations.text('APP_UPDATE.AVAILABLE_TITLE'), {
        id: UPDATE_TOAST_ID,
        description: this.translations.text('APP_UPDATE.AVAILABLE_TEXT'),
        duration: 15_000,
        isAboutPage: true,
        action: {
          label: this.translations.text('APP_UPDATE.UPDATE'),
          // Only an explicit true allows the immediate update; a missing answer opens the store
          // page.
          onClick: () => void openStoreUpdate(store, update.immediateUpdateAllowed === true),
        },
      });
    } catch {
      // Somebody who cannot reach the store has nothing to do about it.
    }
  }
}

/** Android builds that the store does not serve are never sent there. */
async function isStoreBuild(): Promise<boolean> {
  if (nativePlatform() !== 'android') return true;
  const app = await nativePlugin<AppPlugin>('App')?.getInfo();
  return app?.id === deployment.storeAndroidPackageId;
}

async function openStoreUpdate(store: AppUpdatePlugin, immediate: boolean): Promise<void> {
  const isIos = nativePlatform() === 'ios';
  const openPage = () => store.openAppStore(isIos ? { appId: deployment.storeIosAppId } : undefined);
  try {
    // iOS goes to the store page even when an immediate update is allowed.
    await (immediate && !isIos ? store.performImmediateUpdate() : openPage());
  } catch {
    // An immediate update that fails ends at the store page as well; if that does not open either,
    // nothing is said.
    await openPage().catch(() => undefined);
  }
}

/** Whether this version is news on this device; it is none from then on. */
function markNotified(version: string): boolean {
  if (readFromDevice(UPDATE_NOTIFIED_KEY) === version) return false;
  // One version is kept, not a list: after 2.4.0 and then 2.5.0, a 2.4.0 would be news again.
  keepOnDevice(UPDATE_NOTIFIED_KEY, version);
  return true;
}
