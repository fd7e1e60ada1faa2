/*
 * Hands request bodies to the campus device through one wrapper, which first turns away calls that
 * carry a session token.
 */
import type { Call, Routes } from '../calls.ts';
import type { CampusService } from '../devices/campus-service.ts';
import type { Fields } from '../records.ts';
import { Refusal } from '../refusal.ts';

/** The service belongs to somebody else: whoever brings the token of a session has given it away. */
const ask =
  (how: (service: CampusService, body: Fields) => unknown) =>
  ({ server, body, token }: Call) => {
    // Thrown before the device is touched, so a refused call changes nothing there.
    if (token) throw new Refusal('This token is for another server', null, 400);
    return how(server.devices.campus, body);
  };

/**
 * The log route ignores its body and answers with an empty object; the others return what the
 * service gives back.
 */
export const campus: Routes<Call> = {
  'POST /campus/api/kampo_identify/': ask((service, body) => service.identify(body)),
  'POST /campus/api/kampo_meal_pay/': ask((service, body) => service.pay(body)),
  'POST /campus/api/kampo_meal_status/': ask((service, body) => service.statusOf(body)),
  'POST /campus/api/kampo_meal_abandon/': ask((service, body) => service.abandon(body)),
  'POST /campus/api/kampo_meal_cancel/': ask((service, body) => service.cancel(body)),
  'POST /campus/api/kampo_log/': ask(() => ({})),
  'POST /campus/api/kampo_verify/': ask((service, body) => service.verify(body)),
};
