import { Signal, inject, linkedSignal } from '@angular/core';
import { RestSettingsService } from '../../core/settings/rest-settings.service';

/**
 * A control shows what is stored until its change has been saved. Meanwhile it waits: from `begin`, called after it asked for
 * the change, until it gets another value or nothing is being saved any more.
 */
export function waiting(value: Signal<unknown>): { isOn: Signal<boolean>; begin: () => void } {
  const { isSaving } = inject(RestSettingsService);
  const isOn = linkedSignal({ source: () => [isSaving(), value()], computation: () => false });
  return { isOn: isOn.asReadonly(), begin: () => isOn.set(isSaving()) };
}
