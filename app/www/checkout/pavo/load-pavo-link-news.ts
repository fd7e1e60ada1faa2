import { Injector } from '@angular/core';
import type { PavoLinkNews } from './pavo-link-news';

/** For what starts with the pages: the code of the payments comes with the first news of one. */
export async function loadPavoLinkNews(injector: Injector): Promise<PavoLinkNews> {
  const { PavoLinkNews } = await import('./pavo-link-news');
  return injector.get(PavoLinkNews);
}
