import { useMemo } from 'react'
import type { CreativeWorkspaceItem } from '../../items/records.ts'
import { useItems } from '../../items/useItems.ts'

/** Returns the saved video briefs, newest first. */
export function useRecentVideos(): readonly CreativeWorkspaceItem[] {
  const { data } = useItems()
  return useMemo(() => data?.filter(({ kind }) => kind === 'video') ?? [], [data])
}
