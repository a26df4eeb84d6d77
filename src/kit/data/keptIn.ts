/**
 * Options of a `useForm` whose save may fail after the user has gone on: what was typed waits in
 * `kept`, which outlives the form, until the next form about the same is there.
 */
export const keptIn = <Key, Values extends object>(kept: Map<Key, Partial<Values>>, key: Key) => ({
  typed: kept.get(key) ?? {},
  keep(typed: Partial<Values>) {
    if (Object.keys(typed).length > 0) kept.set(key, typed)
    else kept.delete(key)
  },
})
