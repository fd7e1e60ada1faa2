import { deployment } from './environment';

/** Where a paired pickup board keeps the token that the server gave it. */
export const ORDER_SCREEN_DEVICE_TOKEN = 'order_screen_device_token';

/** The address at which a separate device opens the pickup board of the server behind `apiUrl`. */
export function orderScreenWebUrl(apiUrl: string): string {
  return `${publicWebBase(apiUrl)}/screen`;
}

/** The address at which a separate device opens the customer display of the server behind `apiUrl`. */
export function customerDisplayWebUrl(apiUrl: string): string {
  return `${publicWebBase(apiUrl)}/display`;
}

/** Devices of the test server open the test pages. */
function publicWebBase(apiUrl: string): string {
  const { publicWebTestHost, publicWebTestUrl, publicWebUrl } = deployment;
  return publicWebTestHost && apiUrl.includes(publicWebTestHost) ? publicWebTestUrl : publicWebUrl;
}
