import { useEffect, useEffectEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { listen } from '../../lib/events.ts'
import { fileFacts, type FileFacts } from './fileFacts.ts'

/**
 * Returns the details of stored files, in the given order:
 * `useFileFacts([project.source_file_id])`. They are loaded once, even if several components need
 * them. Files that haven't loaded yet are missing.
 */
export function useFileFacts(ids: readonly number[]): readonly FileFacts[] {
  const facts = useStore(fileFacts, (known) => ids.flatMap((id) => known[id] ?? []))
  const read = useEffectEvent(() => void fileFacts.load(ids))
  const wanted = ids.join()
  useEffect(() => read(), [wanted])
  // This doesn't affect any input, so it doesn't have to wait until the user has finished editing,
  // like other realtime updates.
  const hear = useEffectEvent((changed: unknown) => {
    if (Array.isArray(changed) && changed.includes('files')) void fileFacts.reload(ids)
  })
  useEffect(() => listen('quorvin:resource-changed', ({ targets }) => hear(targets)), [])
  return facts
}
