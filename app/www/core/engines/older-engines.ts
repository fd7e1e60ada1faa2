/**
 * The pages run on Chrome and Android's WebView from 111 on, and on Safari from 16.4 on. This is what those lack and the
 * pages, or the libraries in them, call all the same. It runs before everything else, in the page and in each worker.
 *
 * The `lib` of `tsconfig.json` names what these engines have and what stands here: nothing else compiles.
 */
Promise.withResolvers ??= function <T>(this: PromiseConstructor): PromiseWithResolvers<T> {
  let resolve!: (value: T | PromiseLike<T>) => void;
  let reject!: (reason?: unknown) => void;
  const promise = new this<T>((yes, no) => {
    resolve = yes;
    reject = no;
  });
  return { promise, resolve, reject };
};

Map.groupBy ??= <K, T>(items: Iterable<T>, keyOf: (item: T, index: number) => K): Map<K, T[]> => {
  const groups = new Map<K, T[]>();
  let index = 0;
  for (const item of items) {
    const key = keyOf(item, index++);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
};
