import { ServerEventTable } from './core/channels/server-events';

/** From the server's event to the service that owns the data it concerns. */
export const serverEvents: ServerEventTable = {};
