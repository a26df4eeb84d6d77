import { useState } from 'react'
import { sessionStore } from '../../lib/storage.ts'

export interface Draft<Value> {
  value: Value
  /** It was found in storage: say so, the user may not expect it. */
  recovered: boolean
  change: (value: Value) => void
  /** After saving or discarding. */
  clear: () => void
}

/** Unsaved work that survives a reload of the page, and is found again once for each key. */
export function useDraft<Value>(
  key: string,
  empty: Value,
  isDraft: (value: unknown) => value is Value,
): Draft<Value> {
  const recover = () => {
    const found = sessionStore.readJson(key, isDraft)
    return { key, value: found ?? empty, recovered: found !== null }
  }
  const [state, setState] = useState(recover)
  const draft = state.key === key ? state : recover()
  if (draft !== state) setState(draft)
  return {
    value: draft.value,
    recovered: draft.recovered,
    change(value) {
      sessionStore.writeJson(key, value)
      setState({ ...draft, value })
    },
    clear() {
      sessionStore.remove(key)
      setState({ key, value: empty, recovered: false })
    },
  }
}
