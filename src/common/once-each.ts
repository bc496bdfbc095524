/** Computes what follows from an object the first time that it is asked for. It must follow from that object alone,
 * which must not change. */
export function onceEach<Input extends object, More extends readonly unknown[], Result>(
  compute: (input: Input, ...more: More) => Result,
): (input: Input, ...more: More) => Result {
  const known = new WeakMap<Input, { readonly result: Result }>();
  return (input, ...more) => {
    const found = known.get(input) ?? { result: compute(input, ...more) };
    known.set(input, found);
    return found.result;
  };
}
