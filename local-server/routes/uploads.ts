/*
 * Stores an uploaded picture or film in the server's state and hands it out again by name. Both
 * upload routes go through keep, which answers with a URL whose last part is the key that the GET
 * route looks up.
 */
import type { BusinessCall, Call, Routes } from '../calls.ts';
import { newId } from '../ids.ts';
import { Refusal } from '../refusal.ts';

const types: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  webp: 'image/webp',
  mp4: 'video/mp4',
  webm: 'video/webm',
};

/** Pictures and films that the business uploads; they are served to whoever knows their address. */
export const uploads: Routes<BusinessCall> = {
  'POST /rest/upload_logo': (call) => {
    const url = keep(call);
    call.business.rest.logo = [url];
    return { url };
  },

  'POST /rest/upload_customer_screen_file': (call) => ({ url: keep(call) }),
};

export const uploadedFiles: Routes<Call> = {
  'GET /files/:name': ({ server, path }) => {
    const file = server.state.files.get(path['name'] ?? '');
    if (!file) throw new Refusal('NOT_FOUND', null, 404);
    return file;
  },
};

function keep({ server, body }: BusinessCall): string {
  const { file } = body;
  if (!(file instanceof File)) throw new Refusal('FILE_REQUIRED');
  // What follows the last dot counts: "Logo.PNG" gives "png". A name without a dot is its own
  // ending.
  const ending = file.name.split('.').pop()?.toLowerCase() ?? '';
  const type = types[ending];
  if (!type) throw new Refusal('FILE_TYPE');
  const name = `${newId()}.${ending}`;
  // The type comes from the table, not from what the sender declared.
  server.state.files.set(name, new Blob([file], { type }));
  return `${server.url}/files/${name}`;
}
