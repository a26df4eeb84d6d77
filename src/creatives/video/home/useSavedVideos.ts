import { useMemo } from 'react'
import type { CreativeWorkspaceItem } from '../../items/records.ts'
import { useWorkspaceItems } from '../../items/useCreativeWorkspace.ts'

/** Returns the saved video briefs, newest first. */
export function useSavedVideos(): readonly CreativeWorkspaceItem[] {
  const { data } = useWorkspaceItems()
  return useMemo(() => data?.filter(({ kind }) => kind === 'video') ?? [], [data])
}
