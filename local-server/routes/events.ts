import type { BusinessCall, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import type { Fields } from '../records.ts';

/** The log of what happened at the desks. */
export const events: Routes<BusinessCall> = {
  'POST /events': ({ business, body }) => {
    const event = { date: new Date().toISOString(), ...body, _id: newId() };
    business.events.push(event);
    return event;
  },

  'GET /events/desks/:desk': ({ business, path, query }) =>
    page(
      business.events.filter((event) => event['desk_id'] === path['desk']),
      query,
    ),

  /** A check may have stood on other tables before: the desk only says where somebody looks at it. */
  'GET /events/adisyons/:number': ({ business, path, query }) =>
    page(
      business.events.filter((event) =>
        [event['adisyon_number'], event['adisyon_order_number']].map(String).includes(path['number'] ?? ''),
      ),
      { ...query, desk_id: '' },
    ),
};

/** One page of the events that the query asks for, the newest first unless it says otherwise. */
function page(all: Fields[], query: Record<string, string>) {
  const direction = query['sort'] === 'asc' ? 1 : -1;
  const found = all
    .filter((event) =>
      ['desk_id', 'adisyon_number', 'action', 'user'].every(
        (field) => !query[field] || String(event[field]) === query[field],
      ),
    )
    .filter((event) => !query['start_date'] || String(event['date']) >= query['start_date'])
    .filter((event) => !query['end_date'] || String(event['date']) <= query['end_date'])
    // Events of the same moment stay in the order in which they came.
    .sort((a, b) => direction * String(a['date']).localeCompare(String(b['date'])));
  const number = Math.max(1, Number(query['page']) || 1);
  const limit = Math.max(1, Number(query['limit']) || 50);
  return {
    items: found.slice((number - 1) * limit, number * limit),
    pagination: { page: number, limit, total: found.length, has_next: number * limit < found.length },
  };
}
