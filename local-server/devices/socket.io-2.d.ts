/**
 * Types for the calls used on the older socket.io: serve wraps an HTTP server, each connection
 * hands over a socket, and a joined socket hears what is emitted to its room.
 */
declare module 'socket.io-2' {
  import type { Server as HttpServer } from 'node:http';

  /** As much of the older revision's server as the secondary channel needs. */
  export interface OlderServer {
    on(event: 'connection', listener: (socket: OlderSocket) => void): this;
    to(room: string): OlderServer;
    emit(event: string, payload: unknown): this;
    close(): void;
    readonly engine: { readonly clients: Record<string, { close(): void }> };
  }

  export interface OlderSocket {
    /**
     * With never, a listener may declare whatever payload type it expects.
     */
    on(event: string, listener: (payload: never, acknowledge?: (answer: unknown) => void) => void): this;
    emit(event: string, payload: unknown): this;
    join(room: string): this;
  }

  export default function serve(http: HttpServer, options?: object): OlderServer;
}
