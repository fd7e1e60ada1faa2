declare module 'socket.io-client-2/dist/socket.io.slim.js' {
  /** As much of the older revision's client as the secondary channel needs. */
  export interface OlderSocket {
    readonly connected: boolean;
    on(event: string, listener: (payload: unknown) => void): this;
    emit(event: string, payload: object, acknowledged?: (answer: unknown) => void): this;
    connect(): this;
    disconnect(): this;
  }

  export default function io(url: string, options: object): OlderSocket;
}
