/**
 * What the pages use of it. Its own types lean on those of Emscripten, without which they let everything pass: a misspelt
 * `locateFile` would fetch the program from a stranger's server.
 */
declare module 'zxing-wasm/reader' {
  export function prepareZXingModule(options: {
    overrides: { locateFile(): string };
    fireImmediately: true;
  }): Promise<unknown>;

  export function readBarcodes(
    picture: ImageData,
    options: { formats: 'QRCode'[]; maxNumberOfSymbols: number },
  ): Promise<readonly { text: string }[]>;
}

/** Its address among the built pages. */
declare module 'zxing-wasm/reader/zxing_reader.wasm' {
  const address: string;
  export default address;
}
