import { Injectable } from '@angular/core';

/** The rooms of the primary channel, and the hand-over of every server event to its owner. */
@Injectable({ providedIn: 'root' })
export class GlobalSocketHandler {
  connect(): void {}

  disconnect(): void {}

  joinRestaurantRoom(_restId: string): void {}

  notifyRestSettingsUpdated(): void {}
}
