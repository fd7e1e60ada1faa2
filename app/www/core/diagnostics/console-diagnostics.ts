import { nativePlatform } from '../native/native-app';
import { keepOnDevice, readFromDevice } from '../storage/device-storage';

const LOG_ARGUMENT_LIMIT = 2000;

const KEY = 'kavro_logcat_enabled';

/** Whether ordinary log lines pass; read at every call, so a change counts at once. */
let isPassing = false;

/**
 * Keeps ordinary log lines out of the console, except inside the Android app: there the console reaches the
 * system log, from which support reads what payments, devices and printers did. Warnings and errors always pass.
 */
export function installConsoleDiagnostics(passing = isLogcatEnabled()): void {
  isPassing = passing;
  for (const method of ['log', 'info'] as const) {
    const write = console[method].bind(console);
    console[method] = (...values: unknown[]) => {
      if (isPassing) write(...values.map(formatLogArgument));
    };
  }
  for (const method of ['warn', 'error'] as const) {
    const write = console[method].bind(console);
    console[method] = (...values: unknown[]) => write(...values.map(formatLogArgument));
  }
  console.debug = () => undefined;
  addEventListener('error', ({ message, filename, lineno, error }) =>
    console.error('[Hata] yakalanmamış hata', message, filename, lineno, error),
  );
  addEventListener('unhandledrejection', ({ reason }) =>
    console.error('[Hata] yakalanmamış promise reddi', reason),
  );
}

export function isAndroidPlatform(): boolean {
  return nativePlatform() === 'android';
}

/** On Android, on until somebody switches it off. */
export function isLogcatEnabled(): boolean {
  return isAndroidPlatform() && readFromDevice(KEY) !== '0';
}

export function setLogcatEnabled(on: boolean): void {
  keepOnDevice(KEY, on ? '1' : '0');
  isPassing = on && isAndroidPlatform();
  console.warn('[Tanilama] hata ayıklama kaydı', isPassing ? 'AÇIK' : 'KAPALI');
}

/** A value as readable text of bounded length. */
export function formatLogArgument(value: unknown): unknown {
  if (value instanceof Error) {
    const stack = value.stack ? `\n${value.stack.slice(0, LOG_ARGUMENT_LIMIT)}` : '';
    return withoutParameters(`${value.name}: ${value.message}${stack}`);
  }
  if (typeof value === 'object' && value !== null) return cut(asText(value));
  return typeof value === 'string' ? cut(value) : value;
}

/** What Angular keeps in a record of headers; the sign-in token is among them. */
const headerMembers = new Set(['headers', 'lazyInit', 'lazyUpdate', 'normalizedNames']);

function asText(value: object): string {
  try {
    return (
      JSON.stringify(value, (key, member) => (headerMembers.has(key) ? undefined : member)) ?? String(value)
    );
  } catch {
    return String(value);
  }
}

function cut(text: string): string {
  const rest = text.length - LOG_ARGUMENT_LIMIT;
  const start = withoutParameters(text.slice(0, LOG_ARGUMENT_LIMIT));
  return rest > 0 ? `${start}…(+${rest})` : start;
}

/** A failed request names its whole address, and there a search for a guest holds the name or the telephone. */
const withoutParameters = (text: string): string => text.replace(/(https?:\/\/[^\s"?]+)\?[^\s"]*/g, '$1');
