import { bootstrapApplication } from '@angular/platform-browser';
import { appConfig } from './app.config';
import { installConsoleDiagnostics } from './core/diagnostics/console-diagnostics';
import { environment } from './core/requests/environment';
import { RootComponent } from './shell/boot/root.component';

if (environment.production) installConsoleDiagnostics();

bootstrapApplication(RootComponent, appConfig).catch((error: unknown) => console.error(error));
