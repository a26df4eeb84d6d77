import { useState } from 'react'
import { sessionStore } from '../../lib/storage.ts'

export interface Draft<Value> {
  value: Value
  /** It was found in storage: say so, the user may not expect it. */
  recovered: boolean
  /** False while the browser keeps it only until the page is left: say so, too. */
  stored: boolean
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
    return { key, value: found ?? empty, recovered: found !== null, stored: true }
  }
  const [state, setState] = useState(recover)
  const draft = state.key === key ? state : recover()
  if (draft !== state) setState(draft)
  return {
    value: draft.value,
    recovered: draft.recovered,
    stored: draft.stored,
    change(value) {
      setState({ ...draft, value, stored: sessionStore.writeJson(key, value) })
    },
    clear() {
      sessionStore.remove(key)
      setState({ key, value: empty, recovered: false, stored: true })
    },
  }
}
