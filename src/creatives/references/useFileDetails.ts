import { useEffect, useEffectEvent } from 'react'
import { useStore } from '../../kit/data/index.ts'
import { onAppEvent } from '../../lib/events.ts'
import { fileDetailsStore, type FileDetails } from './fileDetails.ts'

/**
 * Returns the details of stored files, in the given order:
 * `useFileDetails([project.source_file_id])`. They are loaded once, even if several components need
 * them. Files that haven't loaded yet are missing.
 */
export function useFileDetails(ids: readonly number[]): readonly FileDetails[] {
  const details = useStore(fileDetailsStore, (detailsById) =>
    ids.flatMap((id) => detailsById[id] ?? []),
  )
  const loadDetails = useEffectEvent(() => void fileDetailsStore.load(ids))
  const idsKey = ids.join()
  useEffect(() => loadDetails(), [idsKey])
  // Reload immediately when files have changed. Other realtime updates wait until the user has
  // finished editing, but this one doesn't affect any input.
  const handleChange = useEffectEvent((changed: unknown) => {
    if (Array.isArray(changed) && changed.includes('files')) void fileDetailsStore.reload(ids)
  })
  useEffect(
    () => onAppEvent('quorvin:resource-changed', ({ targets }) => handleChange(targets)),
    [],
  )
  return details
}
