/** Returns a cache of one value, which is computed again only when an input differs by identity. */
export function memoLatest<Value>(): (inputs: readonly unknown[], compute: () => Value) => Value {
  let latest: { inputs: readonly unknown[]; value: Value } | undefined;
  return (inputs, compute) => {
    if (!latest?.inputs.every((input, index) => Object.is(input, inputs[index]))) {
      latest = { inputs, value: compute() };
    }
    return latest.value;
  };
}
