/** The screens that open without a sign-in: customer displays and pickup boards. */
export function isPublicScreen(address: string): boolean {
  return address.startsWith('/customer-display') || address.startsWith('/order-screen') || isPaired(address);
}

/**
 * Screens that only show what a till or the server sends them. Their page shares the storage of a till on the
 * same computer, so it starts no session of its own and acts on no event of the business.
 */
export function isShowingOnly(address: string): boolean {
  return address.startsWith('/customer-display') || isPaired(address);
}

/** The address at which this page was opened decides; the router may not have read it yet. */
export const openedAt = (): string => globalThis.location?.pathname ?? '/';

const isPaired = (address: string): boolean => /^\/(display|screen)(\?|$)/.test(address);
