import { useEffect, useEffectEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { listen } from '../../lib/events.ts'
import { fileFacts, type FileFacts } from './fileFacts.ts'

/**
 * What is known of these stored files, in their order: `useFileFacts([project.source_file_id])`.
 * Each is read once, however many ask; one that nobody has heard of yet is missing.
 */
export function useFileFacts(ids: readonly number[]): readonly FileFacts[] {
  const facts = useStore(fileFacts, (known) => ids.flatMap((id) => known[id] ?? []))
  const read = useEffectEvent(() => void fileFacts.load(ids))
  const wanted = ids.join()
  useEffect(() => read(), [wanted])
  // Nothing typed is touched by it, so it doesn't wait for the end of an edit, as other news does.
  const hear = useEffectEvent((changed: unknown) => {
    if (Array.isArray(changed) && changed.includes('files')) void fileFacts.reload(ids)
  })
  useEffect(() => listen('quorvin:resource-changed', ({ targets }) => hear(targets)), [])
  return facts
}
