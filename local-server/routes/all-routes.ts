import type { AccountCall, BusinessCall, Call, Routes } from '../calls.ts';
import { pages } from '../pages.ts';
import { account, signIn } from './auth.ts';
import { backOffice } from './back-office.ts';
import { campus } from './campus.ts';
import { claims } from './claims.ts';
import { customers } from './customers.ts';
import { discounts } from './discounts.ts';
import { displaySamples } from './display-samples.ts';
import { events } from './events.ts';
import { floorPlan } from './floor-plan.ts';
import { guests } from './guests.ts';
import { ingenico } from './ingenico.ts';
import { lines } from './lines.ts';
import { linkedScreens, publicScreens } from './linked-screens.ts';
import { loyalty } from './loyalty.ts';
import { loyaltyProgramme } from './loyalty-programme.ts';
import { marketplace } from './marketplace.ts';
import { menu, pictures } from './menu.ts';
import { menuImport } from './menu-import.ts';
import { menuJobs } from './menu-jobs.ts';
import { move } from './move.ts';
import { order } from './order.ts';
import { payments } from './payments.ts';
import { pavo } from './pavo.ts';
import { platformOrders } from './platform-orders.ts';
import { prepOrders } from './prep-orders.ts';
import { presets } from './presets.ts';
import { qapera } from './qapera.ts';
import { reports } from './reports.ts';
import { rest, setup } from './rest.ts';
import { reztoran } from './reztoran.ts';
import { saloon } from './saloon.ts';
import { table } from './table.ts';
import { tsm } from './tsm.ts';
import { uploadedFiles, uploads } from './uploads.ts';

/** What anyone may ask. */
export const openRoutes: Routes<Call> = {
  ...signIn,
  ...pictures,
  ...displaySamples,
  ...uploadedFiles,
  ...pages,
  ...publicScreens,
  ...campus,
};

/** What needs a signed-in owner. */
export const accountRoutes: Routes<AccountCall> = { ...account, ...setup, ...menuImport };

/** What needs a business too. */
export const businessRoutes: Routes<BusinessCall> = {
  ...menu,
  ...saloon,
  ...table,
  ...move,
  ...order,
  ...prepOrders,
  ...lines,
  ...discounts,
  ...payments,
  ...ingenico,
  ...pavo,
  ...tsm,
  ...customers,
  ...floorPlan,
  ...rest,
  ...linkedScreens,
  ...presets,
  ...uploads,
  ...marketplace,
  ...events,
  ...guests,
  ...claims,
  ...backOffice,
  ...loyalty,
  ...loyaltyProgramme,
  ...reztoran,
  ...platformOrders,
  ...menuJobs,
  ...qapera,
  ...reports,
};
