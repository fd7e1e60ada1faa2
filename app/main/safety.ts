import type { Session, WebContents } from 'electron';

/** What our own pages may use of the computer: nothing that is not here. */
const granted = [
  'media', // the camera reads QR codes
  'fullscreen',
  'clipboard-sanitized-write',
  // Card terminals are reached in the shop's own network.
  'local-network',
  'local-network-access',
  'loopback-network',
];

export function guardPermissions(session: Session, home: string): void {
  const isGranted = (permission: string, address: string) =>
    granted.includes(permission) && isWithin(home, address);
  session.setPermissionRequestHandler((_contents, permission, answer, { requestingUrl }) =>
    answer(isGranted(permission, requestingUrl)),
  );
  session.setPermissionCheckHandler((_contents, permission, origin) => isGranted(permission, origin));
}

/** Keeps a window at our own pages: whatever else a page wants to open goes to the system's browser. */
export function guardNavigation(
  contents: WebContents,
  home: string,
  openOutside: (url: string) => Promise<void>,
): void {
  const open = (url: string) =>
    openOutside(url).catch((error) => console.warn('Adres açılamadı:', (error as Error).message));
  contents.on('will-navigate', (event) => {
    if (isWithin(home, event.url)) return;
    event.preventDefault();
    void open(event.url);
  });
  contents.on('will-attach-webview', (event) => event.preventDefault());
  contents.setWindowOpenHandler(({ url }) => {
    void open(url);
    return { action: 'deny' };
  });
}

const outside = ['http:', 'https:', 'mailto:', 'tel:'];

/** An address that the system may open; any other kind could start a program or open a file of this computer. */
export function outsideAddress(url: unknown): string {
  const address = URL.parse(String(url ?? ''));
  if (!address || !outside.includes(address.protocol)) throw new Error(`Bu adres açılamaz: ${url}`);
  return address.href;
}

// Addresses of private schemes have no origin of their own, so the parts are compared.
function isWithin(home: string, url: string): boolean {
  const address = URL.parse(url);
  const ours = new URL(home);
  return address?.protocol === ours.protocol && address.host === ours.host;
}
