/*
 * Plays the outside service's side of a product sync. Login compares the password with `rightKey`,
 * notes the sign-in in the server's state and stores the credentials in the settings; after that,
 * `take` can mark products as copied. One product goes through `take` directly, a list goes
 * through it as a job whose progress is asked for by its id.
 */
import { Beside, type BusinessCall, type Routes } from '../calls.ts';
import { jobOf, startJob } from '../jobs.ts';
import { productOf } from '../open-check.ts';
import { rightKey } from '../outside-services.ts';
import { Refusal } from '../refusal.ts';

/** An outside service that holds a copy of what the business sells. */
export const qapera: Routes<BusinessCall> = {
  'POST /qapera/login': ({ server, business, body }) => {
    const { email, password, location_api } = body;
    if (!email || !password || !location_api)
      throw new Refusal('Email, şifre ve location api bilgisi gereklidir.', null, 400);
    if (password !== rightKey) throw new Refusal('Qapera kimlik doğrulaması başarısız.', null, 400);
    server.state.signedInAt.add('qapera');
    const settings = { qapera_email: email, qapera_location_id: location_api };
    // Password and integration flag are saved but left out of `settings`, the part that goes back
    // to the till.
    Object.assign(business.rest.settings, settings, { qapera_password: password, qapera_entegrasyon: true });
    return { settings };
  },

  'GET /qapera/auth_status': ({ server, business }) => {
    // Sign-in and credentials are kept in different places, so a business can have credentials and
    // still not be authenticated.
    const { qapera_email: email = '', qapera_password } = business.rest.settings;
    const is_authenticated = server.state.signedInAt.has('qapera');
    return new Beside({ is_authenticated, has_credentials: !!qapera_password, email });
  },

  'POST /qapera/sync_product': (call) => take(call, call.body['item_id']),

  'POST /qapera/sync_products_bulk': (call) => {
    const ids = call.body['item_ids'];
    if (!Array.isArray(ids)) throw new Refusal('item_ids alanı liste olmalıdır.', null, 400);
    // Each id becomes a small record with a string `_id`, the form in which the job hands it back
    // to `take`.
    const items = ids.map((_id) => ({ _id: String(_id) }));
    return startJob(call.server.state.jobs, items, ({ _id }) => take(call, _id));
  },

  'GET /qapera/sync_products_bulk_status': ({ server, query }) => jobOf(server.state.jobs, query['job_id']),
};

/** Nothing is sold there for nothing. */
function take({ server, business }: BusinessCall, id: unknown): object {
  const product = productOf(business, id);
  // An unknown product and a missing sign-in give the same message.
  if (!product || !server.state.signedInAt.has('qapera')) throw new Refusal('product sync failed', null, 400);
  // A price of 0 is refused like a missing one, before anything on the product changes.
  if (!product.price) throw new Refusal(`${product.name}: fiyatı yok`, null, 400);
  // Derived from the product's own id, so a repeated sync gives the same mark: `abcdef123` becomes
  // `Q-abcdef`.
  product['qapera_id'] = `Q-${product._id.slice(0, 6)}`;
  // The product now differs from what menus of the former version hold.
  business.menuVersion++;
  return {};
}
