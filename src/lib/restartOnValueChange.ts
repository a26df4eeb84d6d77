interface Readable {
  subscribe(listener: () => void): () => void
}

/**
 * Calls `start` with the value that `getValue` reads from the stores. When the value changes, calls
 * the function that `start` has returned, and starts again with the new value. While the value is
 * null, nothing runs.
 */
export function restartOnValueChange<Key extends string | number>(
  stores: readonly Readable[],
  getValue: () => Key | null,
  start: (key: Key) => () => void,
): () => void {
  let current: Key | null = null
  let end = () => {}
  const restartIfValueChanged = () => {
    const next = getValue()
    if (next === current) return
    current = next
    end()
    end = next === null ? () => {} : start(next)
  }
  const unsubscribes = stores.map((store) => store.subscribe(restartIfValueChanged))
  restartIfValueChanged()
  return () => {
    for (const stop of unsubscribes) stop()
    end()
  }
}
