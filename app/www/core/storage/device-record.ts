import { Signal, computed, signal } from '@angular/core';
import { keepOnDevice, readFromDevice } from './device-storage';

/**
 * A record that the windows of this browser share. Screens ask for it many times per tap, so it is parsed once for
 * each text that was stored; what asks inside a template, a `computed` or an effect hears of the next one. It comes
 * frozen: whoever changes it stores a changed copy.
 */
export class DeviceRecord<T extends object> {
  private readonly text;
  readonly value: Signal<Readonly<T> | null>;

  constructor(
    private readonly key: string,
    name: string,
  ) {
    this.text = signal(readFromDevice(key));
    this.value = computed(() => parse(this.text(), name) as T | null);
  }

  keep(record: T | null): void {
    const text = record && JSON.stringify(record);
    keepOnDevice(this.key, text);
    this.text.set(text);
  }

  /** Another window has stored something; the event names no key when it emptied the storage. */
  follow({ key }: Pick<StorageEvent, 'key'>): void {
    if (key === this.key || key === null) this.text.set(readFromDevice(this.key));
  }
}

function parse(text: string | null, name: string): object | null {
  if (!text) return null;
  try {
    const record: unknown = JSON.parse(text, (_, value) => Object.freeze(value));
    return record && typeof record === 'object' && !Array.isArray(record) ? record : null;
  } catch (error) {
    console.warn(`Failed to parse ${name} data:`, error);
    return null;
  }
}
