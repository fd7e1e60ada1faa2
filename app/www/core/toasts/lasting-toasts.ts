import { toast, toastState } from 'ngx-sonner';

type Shown = ReturnType<typeof toastState.toasts>[number];

/** The longest time that a browser's timer can wait; the toast facility takes a longer one for none at all. */
export const UNTIL_DISMISSED = 2 ** 31 - 1;

/** What waits until its business signs in again, the latest first. */
const aside = new Map<string, readonly Shown[]>();
let latest = '';

/**
 * What somebody has to deal with, such as a payment in doubt, is for the people of its business: it is hidden once they are
 * signed out, and what lasts is shown again when they are back on this page. `business` is '' while nobody is signed in; what
 * is said then comes from work that the business before has left behind.
 */
export function showToastsOf(business: string): void {
  if (latest && business !== latest) {
    const leaving = toastState.toasts().filter(isOfBusiness);
    for (const { id } of leaving) toast.dismiss(id);
    const lasting = leaving.filter(isLasting);
    const others = aside.get(latest)?.filter(({ id }) => !lasting.some((one) => one.id === id)) ?? [];
    if (lasting.length) aside.set(latest, [...lasting, ...others]);
  }
  if (!business) return;
  latest = business;
  const back = aside.get(business) ?? [];
  aside.delete(business);
  const isShown = ({ id }: Shown) => toastState.toasts().some((one) => one.id === id);
  for (const each of [...back].reverse()) if (!isShown(each)) toastState.addToast(each);
}

/** A new place for toasts begins without any, as the toast facility does. */
export function forgetToasts(): void {
  aside.clear();
  latest = '';
}

/** Also takes away what waits for its business: it was settled meanwhile. */
export function dismissToast(id: string): void {
  toast.dismiss(id);
  for (const [business, waiting] of aside)
    aside.set(
      business,
      waiting.filter((one) => one.id !== id),
    );
}

const isLasting = ({ duration }: Shown): boolean => duration === UNTIL_DISMISSED;
const isOfBusiness = (shown: Shown): boolean =>
  (isLasting(shown) || !!shown.action) && !(shown as { isAboutPage?: boolean }).isAboutPage;
