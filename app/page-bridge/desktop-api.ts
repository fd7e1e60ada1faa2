/** What the desktop shell offers the page of its main window; its presence marks the desktop build. */
export interface DesktopApi {
  printer: {
    print(options: EscPosPrintRequest): Promise<DeviceAnswer>;
    listSystemPrinters(): Promise<{ printers: SystemPrinter[] }>;
    getCableMap(): Promise<CableMap>;
    setCable(ip: string, systemPrinter?: string | null): Promise<CableMap>;
  };
  cashDrawer: {
    listPorts(): Promise<{ ports: string[] }>;
    open(options: { port: string; method: string }): Promise<DeviceAnswer>;
  };
  openExternal(url: string): Promise<void>;
  windowBar: {
    info(): Promise<{ platform: string; height: number; fullscreen: boolean }>;
    toggleFullScreen(): void;
    setColors(colors: { color: string; symbolColor: string }): void;
    minimize(): void;
    quit(): void;
    onFullScreenChanged(callback: (fullscreen: boolean) => void): Unsubscribe;
  };
  updates: {
    getReady(): Promise<string | null>;
    onReady(callback: (version: string) => void): Unsubscribe;
  };
  ingenico: {
    request(request: TerminalRequest): Promise<TerminalAnswer>;
  };
  appIsReady(): void;
  customerDisplay: {
    getDisplays(): Promise<{ displays: DisplayInfo[]; available: boolean }>;
    show(options?: {
      displayId?: number;
    }): Promise<{ ok: true; displayId: number } | { ok: false; reason: string }>;
    hide(): Promise<{ ok: true }>;
    push(state: unknown): void;
    onDisplaysChanged(callback: (change: { available: boolean; count: number }) => void): Unsubscribe;
  };
  sendPrintRequest(orderData: unknown, lang: string): void;
}

export type Unsubscribe = () => void;

/** A device operation never throws across the bridge: it says what went wrong. */
export type DeviceAnswer = { ok: true } | ({ ok: false; message: string } & Partial<PrintProblem>);

/** Why nothing came out, for the pages, which have words for it in every language. */
export interface PrintProblem {
  code:
    | 'SILENT'
    | 'UNREACHABLE'
    /** An installed printer took nothing. */
    | 'NOT_SENT'
    /** On this computer nobody has said which installed printer is meant. */
    | 'NOT_CHOSEN'
    /** This device reaches no printers. */
    | 'NOT_HERE'
    | 'FAILED';
  values: { printer?: string; reason?: string };
}

export interface EscPosPrintRequest {
  ip: string;
  /** 9100 when absent. */
  port?: number;
  dataBase64: string;
  /**
   * Names what is printed. The application outlives its pages: one that asks again after a reload gets the outcome of the
   * print that still runs or has succeeded, and no second paper.
   */
  job?: string;
}

export interface SystemPrinter {
  name: string;
  displayName: string;
  isDefault: boolean;
}

/**
 * How the addresses of printers on a USB cable begin. They have none of their own: the business's list gives each a
 * placeholder, and every computer knows which of its installed printers that means.
 */
export const cablePrefix = '127.0.1.';

/** From such a placeholder to the installed printer of this computer. */
export type CableMap = Record<string, string>;

export interface TerminalRequest {
  url: string;
  method?: string;
  body?: unknown;
  timeoutMs?: number;
}

export interface TerminalAnswer {
  status: number;
  body: string | null;
  error?: string;
}

export interface DisplayInfo {
  id: number;
  name: string;
  width: number;
  height: number;
  primary: boolean;
}

declare global {
  interface Window {
    desktopApi?: DesktopApi;
  }
}
