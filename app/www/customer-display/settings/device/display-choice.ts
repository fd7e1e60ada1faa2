/*
 * Knows which display this till's guests see, and keeps the list of paired ones. The list lives
 * here in a signal, while the target and the on/off setting live in CustomerDisplayLink; `info` is
 * computed from both. What the user picks or switches passes through saved(), which shows a toast
 * with a way back. Pairing and removing change the local list at once, without waiting for the
 * next load.
 */
import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { TextParams, Translations } from '../../../core/languages/translations';
import { FailureToasts } from '../../../core/requests/failure-toasts';
import { RepeatedTask } from '../../../core/time/repeated-task';
import { PublicService, ScreenDevice } from '../../../shell/pairing/public.service';
import { CUSTOMER_DISPLAY } from '../../../shell/pairing/screen-kind';
import { CustomerDisplayLink } from '../../customer-display-link';
import { CustomerDisplayScreen, CustomerDisplayTarget, screenOf } from '../../link/display-target';
import { DisplayForm } from '../display-form';
import { screenLabel, targetInfo } from './target-info';

/** How soon the page notices that a paired display has come or gone. */
const LOOK_AGAIN_MS = 15_000;

/** Whether this till has a display for its guests, and which. That is kept on this device, for it alone. */
@Injectable()
export class DisplayChoice {
  readonly link = inject(CustomerDisplayLink);
  private readonly server = inject(PublicService);
  private readonly failures = inject(FailureToasts);
  private readonly translations = inject(Translations);
  private readonly toast = inject(DisplayForm).toast;

  readonly owner = { pos_device_id: this.link.posDeviceId };
  /**
   * Replaced by a new array at each change and not altered in place, because load() tells by
   * identity whether something happened while it waited.
   */
  private readonly devices = signal<readonly ScreenDevice[]>([]);
  private readonly loading = signal(true);
  readonly paired = this.devices.asReadonly();
  /** Until the server has been asked once. */
  readonly isLoading = this.loading.asReadonly();
  readonly info = computed(() => targetInfo(this.link, this.devices(), this.translations));

  constructor() {
    this.lookAgain();
    // The timer renews the paired list alone; plugged-in screens are looked up again through
    // lookAgain().
    new RepeatedTask(LOOK_AGAIN_MS, () => this.load()).start(inject(DestroyRef));
  }

  /** Screens are plugged in and paired while the page is open. */
  lookAgain(): void {
    void this.link.refreshScreens();
    void this.load();
  }

  async load(): Promise<void> {
    // If B is removed while a request is under way, the list is a new array by the time the answer
    // comes, so an answer that still holds B is dropped. Of two overlapping loads that began with
    // the same list, the first to answer wins.
    const before = this.devices();
    try {
      const devices = await this.server.listDevices(CUSTOMER_DISPLAY, this.owner);
      // What was paired or removed meanwhile is not in this answer.
      if (before === this.devices()) this.devices.set(devices);
    } catch {
      // The list stays as it was.
    }
    this.loading.set(false);
  }

  setEnabled(isOn: boolean): void {
    // Read before the change, for the undo. If nothing was stored yet, the undo takes the
    // opposite: switching on with `enabled` undefined goes back to false.
    const { enabled } = this.link.prefs();
    this.link.setEnabled(isOn);
    const v = this.translations.text(isOn ? 'SETTINGS.ORDER_SCREEN.ON' : 'SETTINGS.ORDER_SCREEN.OFF');
    this.saved('CHANGE_DEVICE', v, () => this.link.setEnabled(enabled ?? !isOn));
  }

  chooseWired(screen: CustomerDisplayScreen): void {
    const { id, name } = screen;
    this.choose({ kind: 'wired', id, name }, this.labelOf(screen));
    if (this.link.platform === 'web') this.link.openBrowserWindow();
  }

  chooseWireless({ id, name }: ScreenDevice): void {
    this.choose({ kind: 'wireless', id, name }, name);
  }

  openBrowserWindow(): void {
    if (this.link.target().kind !== 'wired') this.link.setTarget({ kind: 'wired' });
    this.link.openBrowserWindow();
  }

  /** A display was paired: whoever pairs one wants to use it. */
  welcome(device: ScreenDevice): void {
    const { id, name } = device;
    // A display that is paired again under the same id moves to the front instead of appearing
    // twice.
    this.devices.update((devices) => [device, ...devices.filter((each) => each.id !== id)]);
    this.link.setTarget({ kind: 'wireless', id, name });
    this.toast.show(this.text('PAIRED'), name);
  }

  async remove({ id, name }: ScreenDevice): Promise<void> {
    try {
      await this.server.removeDevice(CUSTOMER_DISPLAY, this.owner, id);
    } catch (failure) {
      return this.failures.explain('SETTINGS.CUSTOMER_DISPLAY.REMOVE_FAILED', failure);
    }
    this.devices.update((devices) => devices.filter((each) => each.id !== id));
    // A removed display must not remain the target, so the till falls back to a wired one without
    // naming a screen.
    if (this.isChosen(id)) this.link.setTarget({ kind: 'wired' });
    this.toast.show(this.text('REMOVED_SCREEN'), name);
  }

  /**
   * A wired target may carry an outdated id. If target 7 resolves to screen 2, then 2 is the
   * chosen one and 7 is not. When no screen is found, the target's own id counts.
   */
  isChosen(id: string | number): boolean {
    const target = this.link.target();
    return id === (screenOf(target, this.link.selectableScreens()) ?? target).id;
  }

  labelOf(screen: CustomerDisplayScreen): string {
    return screenLabel(screen, this.link, this.translations);
  }

  private choose(target: CustomerDisplayTarget, label: string): void {
    // Both values are taken before setTarget(), since the undo restores the target and switches
    // the display off again if it was off.
    const before = this.link.target();
    const wasEnabled = this.link.enabled();
    this.link.setTarget(target);
    this.saved('CHANGE_SCREEN', label, () => {
      this.link.setTarget(before);
      if (!wasEnabled) this.link.setEnabled(false);
    });
  }

  private saved(what: string, v: string, back: () => void): void {
    const title = this.translations.text('SETTINGS.ORDER_SCREEN.SAVED');
    this.toast.show(title, this.text(what, { v }), () => {
      back();
      this.toast.show(this.translations.text('SETTINGS.ORDER_SCREEN.UNDONE'));
    });
  }

  private text(key: string, params?: TextParams): string {
    return this.translations.text('SETTINGS.CUSTOMER_DISPLAY.' + key, params);
  }
}
