/** SHA-256 that answers at once: the browser's own makes its callers wait, and exists on secure pages only. */
export function sha256(message: Uint8Array): Uint8Array {
  return digest(START, message, 0);
}

/** The first 32 bytes of PBKDF2 with HMAC-SHA-256. */
export function pbkdf2(password: Uint8Array, salt: Uint8Array, rounds: number): Uint8Array {
  const mac = hmac(password);
  let turn = mac(new Uint8Array([...salt, 0, 0, 0, 1]));
  const result = turn.slice();
  for (let round = 1; round < rounds; round++) {
    turn = mac(turn);
    for (let i = 0; i < 32; i++) result[i] ^= turn[i];
  }
  return result;
}

/** Takes the key in once, so that each message costs its own blocks alone. */
function hmac(key: Uint8Array): (message: Uint8Array) => Uint8Array {
  const block = new Uint8Array(64);
  block.set(key.length > 64 ? sha256(key) : key);
  const [inner, outer] = [0x36, 0x5c].map((pad) => {
    const state = START.slice();
    compress(state, new DataView(block.map((byte) => byte ^ pad).buffer), 0);
    return state;
  });
  return (message) => digest(outer, digest(inner, message, 64), 64);
}

/** Goes on from a state that has taken in `before` bytes, and ends the message. */
function digest(from: Int32Array, message: Uint8Array, before: number): Uint8Array {
  const padded = new Uint8Array((Math.floor((message.length + 8) / 64) + 1) * 64);
  padded.set(message);
  padded[message.length] = 0x80;
  const view = new DataView(padded.buffer);
  view.setUint32(padded.length - 4, (before + message.length) * 8);

  const state = from.slice();
  for (let at = 0; at < padded.length; at += 64) compress(state, view, at);
  const result = new DataView(new ArrayBuffer(32));
  state.forEach((word, i) => result.setInt32(i * 4, word));
  return new Uint8Array(result.buffer);
}

const words = new Int32Array(64);

function compress(state: Int32Array, block: DataView, at: number): void {
  for (let i = 0; i < 16; i++) words[i] = block.getInt32(at + i * 4);
  for (let i = 16; i < 64; i++) {
    const early = words[i - 15];
    const late = words[i - 2];
    const s0 = turn(early, 7) ^ turn(early, 18) ^ (early >>> 3);
    const s1 = turn(late, 17) ^ turn(late, 19) ^ (late >>> 10);
    words[i] = words[i - 16] + s0 + words[i - 7] + s1;
  }
  let [a, b, c, d, e, f, g, h] = state;
  for (let i = 0; i < 64; i++) {
    const s1 = turn(e, 6) ^ turn(e, 11) ^ turn(e, 25);
    const t1 = (h + s1 + ((e & f) ^ (~e & g)) + ROUND[i] + words[i]) | 0;
    const s0 = turn(a, 2) ^ turn(a, 13) ^ turn(a, 22);
    const t2 = (s0 + ((a & b) ^ (a & c) ^ (b & c))) | 0;
    h = g;
    g = f;
    f = e;
    e = (d + t1) | 0;
    d = c;
    c = b;
    b = a;
    a = (t1 + t2) | 0;
  }
  const after = [a, b, c, d, e, f, g, h];
  for (let i = 0; i < 8; i++) state[i] += after[i];
}

const turn = (word: number, by: number): number => (word >>> by) | (word << (32 - by));

/** The algorithm's constants are the first 32 bits behind the point of the roots of the first 64 primes. */
const primes: number[] = [];
for (let n = 2; primes.length < 64; n++) if (primes.every((prime) => n % prime)) primes.push(n);
const fraction = (root: number): number => ((root % 1) * 2 ** 32) | 0;
const START = Int32Array.from(primes.slice(0, 8), (prime) => fraction(Math.sqrt(prime)));
const ROUND = Int32Array.from(primes, (prime) => fraction(Math.cbrt(prime)));
