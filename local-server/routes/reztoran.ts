/*
 * Acts as the reservation platform: it signs the business in and turns a guest's code into a
 * percentage off. The discount request is checked and answered at once with an empty object; the
 * outcome follows later by announcement, after a timer has changed the check. A till therefore has
 * to listen for `reztoran_loyalty_updated` and cannot tell success from the response.
 */
import { deskOf } from '../business.ts';
import { Beside, type BusinessCall, type Routes } from '../calls.ts';
import { sumUp } from '../checks.ts';
import { rightKey } from '../outside-services.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** So long the platform looks for a guest's card. */
const ANSWER_MS = 2500;

/** The reservation platform: a guest's code gives the discount of her card. Codes that begin with 0 have run out. */
export const reztoran: Routes<BusinessCall> = {
  'POST /reztoran/login': ({ server, business, body }) => {
    const { email, password } = body;
    if (password !== rightKey) throw new Refusal('Reztoran e-posta veya şifreyi tanımıyor.', null, 400);
    server.state.signedInAt.add('reztoran');
    const settings = { reztoran_email: email };
    Object.assign(business.rest.settings, settings, { reztoran_password: password });
    return { settings };
  },

  'GET /reztoran/auth_status': ({ server, business }) => {
    const { reztoran_email: email = '', reztoran_password, reztoran_entegrasyon } = business.rest.settings;
    const is_authenticated = server.state.signedInAt.has('reztoran');
    return new Beside({
      is_authenticated,
      has_credentials: !!reztoran_password,
      email,
      settings: { reztoran_entegrasyon },
    });
  },

  'POST /reztoran/logout': ({ server }) => {
    // Ends the sign-in only; the stored email and password stay, so `has_credentials` remains
    // true.
    server.state.signedInAt.delete('reztoran');
    return {};
  },

  'POST /reztoran/apply_desk_loyalty': ({ business, body, announce }) => {
    const desk = deskOf(business, body['desk_id']);
    const level = business.presets['iskonto_bahaneler']?.find(({ _id }) => _id === body['bahane_id']);
    // The discount must be one of the business's own reasons and carry a `reztoran_id`.
    if (!level?.['reztoran_id']) throw new Refusal('Bu seviye Reztoran’da tanımlı değil');
    const { bahane, tutar } = level;
    // `0123` is turned down, `7123` is accepted.
    const isValid = !String(body['option']).startsWith('0');
    const answer = () => {
      // Looked up when the timer fires, so a check opened in the meantime gets the discount;
      // without one, the desk holds it.
      const holder: Fields = desk.adisyon ?? desk;
      if (isValid) holder['discount'] = { type: 'percent', amount: Number(tutar), why: bahane };
      // The totals must be right before `desk_update` goes out, as tills may read the desk again
      // upon it.
      if (desk.adisyon) sumUp(desk.adisyon);
      const about = { type: 'discount', desk_id: desk._id, desk_name: desk.name };
      const said = isValid
        ? { durum: 'uygulandi', bahane, yuzde: Number(tutar) }
        : { durum: 'reddedildi', message: 'Kodun süresi dolmuş' };
      announce('desk_update', { desk_id: desk._id });
      announce('reztoran_loyalty_updated', { ...about, ...said });
    };
    // `unref` keeps a waiting answer from holding the process open.
    setTimeout(answer, ANSWER_MS).unref();
    return {};
  },

  'POST /reztoran/commands/poll': () => ({}),
};
