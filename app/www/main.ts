import { bootstrapApplication } from '@angular/platform-browser';
import { appConfig } from './app.config';
import { installConsoleDiagnostics } from './core/diagnostics/console-diagnostics';
import { environment } from './core/requests/environment';
import { RootComponent } from './shell/boot/root.component';
import { installToastIcons } from './shell/toasts/install-toast-icons';

if (environment.production) installConsoleDiagnostics();

installToastIcons();

bootstrapApplication(RootComponent, appConfig).catch((error: unknown) => console.error(error));
