import { onAppEvent } from '../../lib/events.ts'

/**
 * Calls `onChange` with the names of resources that have changed. Calls `onReturn` when the user
 * returns to the page, because changes may have been missed in the meantime. Returns a function that
 * stops this.
 */
export function listenForDataChanges(
  onChange: (resources: readonly string[]) => void,
  onReturn: () => void,
): () => void {
  const stops = [
    onAppEvent('quorvin:resource-changed', ({ targets }) =>
      onChange(Array.isArray(targets) ? targets : []),
    ),
    onAppEvent('quorvin:user-returned', onReturn),
  ]
  return () => stops.forEach((stop) => stop())
}
