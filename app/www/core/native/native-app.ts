/** What the phone app's native runtime places on the window; absent in browsers and on the desktop. */
interface NativeRuntime {
  getPlatform?(): string;
  isNativePlatform?(): boolean;
  Plugins?: Record<string, unknown>;
}

const runtime = (): NativeRuntime | undefined => (globalThis as { Capacitor?: NativeRuntime }).Capacitor;

/** The phone app itself, as the plugin "App". */
export interface AppPlugin {
  getInfo(): Promise<{ version: string; id: string }>;
  addListener(event: 'backButton', listener: (press: { canGoBack: boolean }) => void): unknown;
  addListener(event: 'resume', listener: () => void): unknown;
  minimizeApp(): Promise<void>;
}

export function nativePlatform(): 'android' | 'ios' | 'web' {
  const platform = runtime()?.getPlatform?.();
  return platform === 'android' || platform === 'ios' ? platform : 'web';
}

/** A plugin of the phone app by its name, or nothing where the pages run elsewhere. */
export function nativePlugin<T>(name: string): T | undefined {
  return nativePlatform() === 'web' ? undefined : (runtime()?.Plugins?.[name] as T | undefined);
}
