import { deployment, environment } from './environment';

/** Whether the owner's session means something at this address; elsewhere the token is nobody's business. */
export function belongsToSession(url: string): boolean {
  const { apiUrl, secondaryApiUrl, backOfficeUrl, campusApiBase } = deployment;
  return (
    [apiUrl, secondaryApiUrl, backOfficeUrl].some((base) => isUnder(url, base)) &&
    !isUnder(url, campusApiBase) &&
    !url.startsWith(environment.refresh_token_url)
  );
}

/** An address counts with its whole host: "https://api.example" does not stand for "https://api.example.org". */
export function isUnder(url: string, base: string): boolean {
  return base !== '' && url.startsWith(base.endsWith('/') ? base : `${base}/`);
}
