/*
 * Lists the screens linked to the pickup board and lets the person link another or remove one. The
 * list is loaded when the board is on, and again whenever one of the two windows closes. Linking
 * and removing also change the list on the spot, so the result shows before the server's list
 * arrives. Loads may overlap; a running number decides which answer counts.
 */
import { ChangeDetectionStrategy, Component, effect, inject, input, signal, untracked } from '@angular/core';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { deployment } from '../../core/requests/environment';
import { orderScreenWebUrl } from '../../core/requests/public-web';
import { TokenStorageService } from '../../core/session/token-storage.service';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { PairTexts, PairWindowComponent } from '../../shell/pairing/pair-window.component';
import { PublicService, ScreenDevice, isOnline } from '../../shell/pairing/public.service';
import { PICKUP_BOARD } from '../../shell/pairing/screen-kind';
import { SettingsGroupComponent } from '../../shell/settings/settings-group.component';
import { UndoToastController } from '../../shell/toasts/undo-toast';
import { IconButtonComponent } from '../../shell/widgets/icon-button.component';
import { RemoveScreenWindowComponent } from './remove-screen-window.component';
import { lastSeen } from './last-seen';

/** The televisions that show the board without a sign-in. */
@Component({
  selector: 'app-linked-screens',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    IconButtonComponent,
    LineIconComponent,
    PairWindowComponent,
    RemoveScreenWindowComponent,
    SettingsGroupComponent,
    TranslatePipe,
  ],
  template: `
    <app-settings-group
      [title]="'SETTINGS.ORDER_SCREEN.GROUP_DEVICES' | translate"
      [note]="'SETTINGS.ORDER_SCREEN.DEVICES_NOTE' | translate"
      [inert]="!isOn()"
    >
      @if (isLoading() && !devices().length) {
        <div class="text-muted grid min-h-16 place-items-center"><span class="spinner"></span></div>
      }
      @for (device of devices(); track device.id) {
        <div class="flex min-h-16 items-center gap-4 px-4 py-2">
          <app-line-icon name="desktop" class="text-muted" />
          <span class="min-w-0 flex-1">
            <span class="block truncate font-semibold">{{ device.name }}</span>
            <span
              class="block text-sm"
              [class]="isOnline(device) ? 'text-primary font-semibold' : 'text-muted'"
            >
              {{ seen(device) }}
            </span>
          </span>
          <app-icon-button
            icon="trash"
            [label]="'SETTINGS.ORDER_SCREEN.REMOVE_SCREEN' | translate"
            (pressed)="removing.set(device)"
          />
        </div>
      }
      <button
        type="button"
        class="text-primary active:bg-base-200 flex min-h-16 w-full items-center gap-4 px-4 font-semibold"
        [disabled]="!isOn()"
        (click)="isAdding.set(true)"
      >
        <app-line-icon name="plus" />
        {{ 'SETTINGS.ORDER_SCREEN.ADD_SCREEN' | translate }}
      </button>
    </app-settings-group>

    @if (isAdding()) {
      <app-pair-window
        [kind]="kind"
        [owner]="owner()"
        [address]="address"
        [texts]="texts"
        (confirmed)="linked($event)"
        (closed)="isAdding.set(false); load()"
      />
    }
    @if (removing(); as device) {
      <app-remove-screen-window
        [name]="device.name"
        [remove]="removal(device)"
        (closed)="removing.set(null); load()"
      />
    }
  `,
})
export class LinkedScreensComponent {
  private readonly server = inject(PublicService);
  private readonly storage = inject(TokenStorageService);
  private readonly translations = inject(Translations);

  /** The business has a pickup board. */
  readonly isOn = input.required<boolean>();
  /**
   * Comes from the parent; this section only shows its messages in it.
   */
  readonly toast = input.required<UndoToastController>();

  /**
   * Public, unlike the other signals here, so the window can also be opened from outside.
   */
  readonly isAdding = signal(false);
  /**
   * Holds the screen itself, since the window needs its name and the removal its id. Null means
   * that the window is closed.
   */
  protected readonly removing = signal<ScreenDevice | null>(null);
  protected readonly devices = signal<readonly ScreenDevice[]>([]);
  protected readonly isLoading = signal(false);
  /**
   * The number of the latest load. It only goes up, so an answer can tell whether a later question
   * was asked.
   */
  private asked = 0;

  protected readonly kind = PICKUP_BOARD;
  protected readonly address = orderScreenWebUrl(deployment.apiUrl);
  protected readonly texts = texts;
  protected readonly isOnline = isOnline;

  constructor() {
    // Loads at the start if the board is on, and each time it is switched on later. The load runs
    // untracked, because signals that it reads before its first wait would otherwise start the
    // effect again.
    effect(() => {
      if (this.isOn()) untracked(() => void this.load());
    });
  }

  /**
   * A function, so that each request takes the restaurant id of that moment.
   */
  protected readonly owner = () => ({ rest_id: this.storage.getRestId() });

  /**
   * Never rejects because of a failed request, which is why callers may leave the promise alone.
   */
  protected async load(): Promise<void> {
    // If load 2 starts while load 1 is under way, `asked` is 2 and the answer to 1 is dropped,
    // whichever comes first. Load 1 then leaves `isLoading` alone too, as load 2 is the one to end
    // it.
    const question = ++this.asked;
    this.isLoading.set(true);
    // Without an answer the list stays as it was.
    const devices = await this.server.listDevices(this.kind, this.owner()).catch(() => null);
    // An older one knows nothing of the screen that was linked or removed since.
    if (question !== this.asked) return;
    if (devices) this.devices.set(devices);
    // Reached after a failure as well, so the spinner doesn't stay for good.
    this.isLoading.set(false);
  }

  /**
   * Puts the screen on top and drops an entry with the same id, since the template tracks rows by
   * id and a screen may already be in the list. The load on closing the window then replaces this
   * with the server's list and outdates any load still under way.
   */
  protected linked(device: ScreenDevice): void {
    this.devices.update((devices) => [device, ...devices.filter(({ id }) => id !== device.id)]);
    this.say('SETTINGS.ORDER_SCREEN.PAIRED', device);
  }

  /**
   * Gives the window a function to call once the removal is confirmed. The server comes first: if
   * it refuses, the error goes on to the caller, the screen stays in the list and no message
   * claims that it is gone.
   */
  protected removal(device: ScreenDevice): () => Promise<void> {
    return async () => {
      await this.server.removeDevice(this.kind, this.owner(), device.id);
      this.devices.update((devices) => devices.filter(({ id }) => id !== device.id));
      this.say('SETTINGS.ORDER_SCREEN.REMOVED', device);
    };
  }

  /**
   * Worked out anew whenever the template is checked, so the words are as old as the last check
   * and don't count on by themselves.
   */
  protected seen(device: ScreenDevice): string {
    return lastSeen(device, this.translations);
  }

  /**
   * `what` is a key and gets translated; the name is shown as it is.
   */
  private say(what: string, { name }: ScreenDevice): void {
    this.toast().show(this.translations.text(what), name);
  }
}

/**
 * Can stand below the class because the field that uses it is filled only when a component is
 * created, after the module has run to its end.
 */
const texts: PairTexts = {
  title: 'SETTINGS.ORDER_SCREEN.ADD_SCREEN',
  hint: 'SETTINGS.ORDER_SCREEN.ADDRESS_HINT',
  how: 'SETTINGS.ORDER_SCREEN.HOW_TITLE',
  steps: [
    {
      icon: 'desktop',
      title: 'SETTINGS.ORDER_SCREEN.STEP1_TITLE',
      text: 'SETTINGS.ORDER_SCREEN.STEP1_DESC',
    },
    { icon: 'keypad', title: 'SETTINGS.ORDER_SCREEN.STEP2_TITLE', text: 'SETTINGS.ORDER_SCREEN.STEP2_DESC' },
  ],
  code: 'SETTINGS.ORDER_SCREEN.PAIR_CODE_LABEL',
  name: 'SETTINGS.ORDER_SCREEN.PAIR_NAME_LABEL',
  namePlaceholder: 'SETTINGS.ORDER_SCREEN.PAIR_NAME_PLACEHOLDER',
  defaultName: 'SETTINGS.ORDER_SCREEN.DEVICE_DEFAULT_NAME',
  confirm: 'SETTINGS.ORDER_SCREEN.PAIR_CONFIRM',
  failures: {
    RATE_LIMITED: 'SETTINGS.ORDER_SCREEN.PAIR_RATE_LIMITED',
    PAIR_CODE_INVALID: 'SETTINGS.ORDER_SCREEN.PAIR_CODE_INVALID',
    other: 'SETTINGS.ORDER_SCREEN.PAIR_FAILED',
  },
};
