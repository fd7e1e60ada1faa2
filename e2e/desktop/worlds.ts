/**
 * The scripts that give a page its bridge as the runtime does: the bridge runs in a world of its own, and the page
 * gets copies of plain data and functions that call over. They run in the browser, so each stands alone.
 */
export const bridgeWorld = 'bridge';

/**
 * The function's own source is put into the script, so it can use nothing from outside its body.
 * Embedded frames, where self is not top, get no connection.
 */
export const pageScript = `if (self === top) (${connectWorlds})('page', 'bridge');`;

export function bridgeScript(bridge: string, startArguments: string[]): string {
  // The page's end of the connection must be there first, because the bridge exposes its functions
  // while it runs. Its source is wrapped in a function, so require gives this electron whatever
  // name is asked for, and process has nothing but argv.
  return `if (self === top) {
    const electron = (${createBridgeRuntime})((${connectWorlds})('bridge', 'page'));
    (function (require, process) { ${bridge} })(() => electron, { argv: ${JSON.stringify(startArguments)} });
  }`;
}

type Function = (...values: unknown[]) => unknown;
/**
 * One field is set at a time. The numbers are places in the held list of the world that packed the
 * value, so they mean something only when sent back there.
 */
type Packed = {
  plain?: unknown;
  function?: number;
  promise?: number;
  list?: Packed[];
  record?: [string, Packed][];
};

/** Lets two worlds of one page call each other's functions; events reach both, and carry only text. */
function connectWorlds(mine: string, other: string): (name: string, api: unknown) => void {
  // Place 0 is taken from the start by the function that defines a global in this world; it is how
  // the other world delivers its first value. Nothing is removed from the list, so places stay
  // valid.
  const held: Function[] = [
    (name, api) => void Object.defineProperty(self, name as string, { value: api, enumerable: true }),
  ];
  let answer: Packed = {};

  // push returns the new length: with one function held, the next makes it 2 and gets place 1.
  const hold = (value: Function) => held.push(value) - 1;
  const pack = (value: unknown): Packed => {
    if (typeof value === 'function') return { function: hold(value as Function) };
    // Must be asked before the object case, where a promise would become an empty record.
    if (value instanceof Promise)
      return {
        promise: hold(
          (done, failed) => void value.then(done as Function, (error) => (failed as Function)(error.message)),
        ),
      };
    if (Array.isArray(value)) return { list: value.map(pack) };
    if (value && typeof value === 'object')
      return { record: Object.entries(value).map(([key, each]) => [key, pack(each)]) };
    // null ends here too and stays null; undefined loses its key in JSON and is read back as
    // undefined.
    return { plain: value };
  };
  const unpack = (value: Packed): unknown => {
    // Compared with undefined because 0 is a valid place.
    if (value.function !== undefined) return (...values: unknown[]) => call(value.function!, values);
    if (value.promise !== undefined)
      return new Promise((resolve, reject) =>
        call(value.promise!, [resolve, (message: string) => reject(new Error(message))]),
      );
    if (value.list) return value.list.map(unpack);
    if (value.record) return Object.fromEntries(value.record.map(([key, each]) => [key, unpack(each)]));
    return value.plain;
  };
  const tell = (event: string, detail: unknown) =>
    dispatchEvent(new CustomEvent(event, { detail: JSON.stringify(detail) }));
  // Works without waiting, since dispatchEvent runs the other world's listener before it returns,
  // and that listener sends the answer back in the same way. Calls nested in between may overwrite
  // the answer, but the one for this call comes last.
  const call = (target: number, values: unknown[]) => {
    tell(`call-${other}`, { target, values: values.map(pack) });
    return unpack(answer);
  };
  addEventListener(`call-${mine}`, (event) => {
    const { target, values } = JSON.parse((event as CustomEvent).detail);
    tell(`answer-${other}`, pack(held[target](...values.map(unpack))));
  });
  addEventListener(`answer-${mine}`, (event) => (answer = JSON.parse((event as CustomEvent).detail)));
  return (name, api) => void call(0, [name, api]);
}

/** What a bridge can load of the runtime. Messages leave through a function that the browser offers this world. */
function createBridgeRuntime(exposeInMainWorld: (name: string, api: unknown) => void) {
  const world = self as unknown as { toShell(message: string): void; fromShell(message: Message): void };
  type Message = { channel?: string; values?: unknown[]; answerTo?: number; value?: unknown; error?: string };
  const listeners: { channel: string; listener: Function }[] = [];
  const waiting = new Map<number, { resolve: Function; reject: Function }>();
  // Counted up before use, so the first request is 1 and the -1 below matches none.
  let requests = 0;

  // An event carries a channel and finds no waiting request; an answer carries a number and finds
  // no listener.
  world.fromShell = ({ channel, values = [], answerTo, value, error }) => {
    // filter makes a new list, so a listener may remove itself while the message is being
    // delivered.
    for (const each of listeners.filter((entry) => entry.channel === channel)) each.listener({}, ...values);
    const request = waiting.get(answerTo ?? -1);
    waiting.delete(answerTo ?? -1);
    if (error) request?.reject(new Error(error));
    else request?.resolve(value);
  };
  const send = (channel: string, values: unknown[], request?: number) =>
    world.toShell(JSON.stringify({ channel, values, request }));

  return {
    contextBridge: { exposeInMainWorld },
    ipcRenderer: {
      send: (channel: string, ...values: unknown[]) => send(channel, values),
      invoke: (channel: string, ...values: unknown[]) =>
        new Promise((resolve, reject) => {
          waiting.set(++requests, { resolve: resolve as Function, reject });
          send(channel, values, requests);
        }),
      on: (channel: string, listener: Function) => void listeners.push({ channel, listener }),
      // Goes by identity and takes out one entry. A function from the page's world gets a new
      // wrapper each time it crosses, so the bridge has to keep the one it registered.
      removeListener: (channel: string, listener: Function) => {
        const at = listeners.findIndex((each) => each.channel === channel && each.listener === listener);
        if (at >= 0) listeners.splice(at, 1);
      },
    },
  };
}
