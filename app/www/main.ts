/*
 * Looks through what the device has stored, installs console diagnostics in production and the
 * toast icons, and then bootstraps the root component.
 */
import { bootstrapApplication } from '@angular/platform-browser';
import { appConfig } from './app.config';
import { installConsoleDiagnostics } from './core/diagnostics/console-diagnostics';
import { environment } from './core/requests/environment';
import { findLost } from './core/storage/journal';
import { keepFromReserve } from './core/storage/storage-reserve';
import { RootComponent } from './shell/boot/root.component';
import { installToastIcons } from './shell/toasts/install-toast-icons';

void start();

async function start(): Promise<void> {
  // Before anybody reads what this device keeps.
  await findLost(keepFromReserve);
  if (environment.production) installConsoleDiagnostics();
  installToastIcons();
  // A failed bootstrap is written to the console here, so it doesn't reject `start` as well.
  await bootstrapApplication(RootComponent, appConfig).catch((error: unknown) => console.error(error));
}
