/*
 * Builds two routes for each of four delivery platforms, one that starts a menu job and one that
 * reports on it. Jobs are kept in the server's state and found again by job_id. For deliveryhero
 * the rows come from the request; for the others they come from menuOn and end up on the menu of
 * the business through putOnMenu.
 */
import type { BusinessCall, Routes } from '../calls.ts';
import { idOf } from '../ids.ts';
import { jobOf, startJob } from '../jobs.ts';
import { knowsKey, platforms, type Platform } from '../platforms/platforms.ts';
import { Refusal } from '../refusal.ts';
import { putOnMenu } from './menu-import.ts';

/** The menus that travel between the business and the platforms. */
export const menuJobs: Routes<BusinessCall> = Object.fromEntries(
  (['deliveryhero', 'trendyol', 'fuudy', 'migrosyemek'] as const).flatMap((platform) => [
    [
      `POST /${platform}/menu/sync`,
      ({ server, business, body, announce }: BusinessCall) => {
        const { jobs } = server.state;
        if (platform === 'deliveryhero')
          return startJob(jobs, body['menu_items'] as { _id: string; price: number }[], refuseGifts);
        // Unknown keys still give a job, with no rows and an error text, so the client learns of
        // the problem through the job.
        if (!knowsKey(business, platform, body['remote_id']))
          return startJob(jobs, [], () => {}, `${platforms[platform].label} anahtarları tanımıyor.`);
        // The five rows cost 60, 95, 130, 165 and 200. Since putOnMenu matches by category and
        // name, a repeated sync updates these products and doesn't add them twice.
        return startJob(jobs, menuOn(platform), (row) => {
          putOnMenu(business, row);
          business.menuVersion++;
          announce('menu_updated', { version: String(business.menuVersion) });
        });
      },
    ],
    [
      `GET /${platform}/menu/sync/status`,
      ({ server, query }: BusinessCall) => jobOf(server.state.jobs, query['job_id']),
    ],
  ]),
);

/** The platform sells everything, and gives nothing away. */
function refuseGifts({ price }: { price: number }): void {
  // Refuses a missing price as well as 0.
  if (!price) throw new Refusal('Fiyatı yok');
}

/** What the business has written there, all in one category. */
const menuOn = (platform: Platform) =>
  ['Adana Dürüm', 'Lahmacun', 'Mercimek Çorbası', 'Ayran', 'Künefe'].map((name, i) => ({
    _id: idOf(platform, name),
    number: i,
    name,
    price: 60 + 35 * i,
    category: platforms[platform].label,
    vat: 10,
    desc: '',
    printer: 'Mutfak',
  }));
