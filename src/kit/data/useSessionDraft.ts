import { useState } from 'react'
import { sessionStore } from '../../lib/storage.ts'

export interface Draft<Value> {
  value: Value
  /** Whether the value was restored from storage. If so, tell the user, who may not expect it. */
  recovered: boolean
  /** False if the browser couldn't store the draft, so that a reload loses it. Tell the user. */
  stored: boolean
  change: (value: Value) => void
  /** Call this after saving or discarding the draft. */
  clear: () => void
}

/** Unsaved input that survives a page reload. It is stored under `key`. */
export function useSessionDraft<Value>(
  key: string,
  emptyValue: Value,
  isDraft: (value: unknown) => value is Value,
): Draft<Value> {
  const readStoredDraftOrEmpty = () => {
    const found = sessionStore.readJson(key, isDraft)
    return { key, value: found ?? emptyValue, recovered: found !== null, stored: true }
  }
  const [state, setState] = useState(readStoredDraftOrEmpty)
  const draft = state.key === key ? state : readStoredDraftOrEmpty()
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
      setState({ key, value: emptyValue, recovered: false, stored: true })
    },
  }
}
