import type { DesktopApi } from '../../../page-bridge/desktop-api';
import { AppPlugin, nativePlatform, nativePlugin } from '../native/native-app';

/** What the pages run on; the server learns it with each request. */
export interface ClientPlatform {
  platform: 'windows' | 'mac' | 'linux' | 'android' | 'ios' | 'web';
  version?: string;
  appId?: string;
}

let client = detectClientPlatform();
let asked = false;

/** On phones and tablets the app's version is known only once its runtime has answered. */
export async function loadNativeAppInfo(): Promise<void> {
  const app = nativePlugin<AppPlugin>('App');
  if (!app || asked) return;
  asked = true;
  try {
    const { version, id } = await app.getInfo();
    client = { ...client, version, appId: id };
  } catch {
    // Requests go on naming the platform alone.
  }
}

export function platformHeaders(): Record<string, string> {
  return {
    'X-Kavro-Platform': client.platform,
    ...(client.version && { 'X-Kavro-Version': client.version }),
    ...(client.appId && { 'X-Kavro-App': client.appId }),
  };
}

export function detectClientPlatform(): ClientPlatform {
  const desktop: DesktopApi | undefined = globalThis.window?.desktopApi;
  if (!desktop) return { platform: nativePlatform() };
  const agent = navigator.userAgent;
  const platform = /macintosh|mac os x/i.test(agent) ? 'mac' : /windows/i.test(agent) ? 'windows' : 'linux';
  // The desktop application names itself just before its engine, as in "Kavro/1.4.2 Chrome/130.0.0.0".
  return { platform, version: /[^\s/]+\/(\d+\.\d+\.\d+)\S*\s+Chrome\//.exec(agent)?.[1] };
}
