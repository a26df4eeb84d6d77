import { useEffect, useEffectEvent } from 'react'
import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { useNews } from '../../kit/context/index.ts'
import { knownFiles, type FileFacts } from './fileFacts.ts'

/**
 * What is known of these stored files, in their order: `useFileFacts([project.source_file_id])`.
 * Each is read once, however many ask; one that nobody has heard of yet is missing.
 */
export function useFileFacts(ids: readonly number[]): readonly FileFacts[] {
  const facts = useStore(
    knownFiles,
    useShallow((known) => ids.flatMap((id) => known[id] ?? [])),
  )
  const read = useEffectEvent(() => void knownFiles.want(ids))
  const wanted = ids.join()
  useEffect(() => read(), [wanted])
  useNews(['files'], async () => {
    await knownFiles.readAgain(ids)
    return true
  })
  return facts
}
