import { useEffect, useEffectEvent } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { loadDesigns } from './loadDesigns.ts'
import { subscribeToDesigns } from './designListUpdates.ts'

const KEY = ['creative designs']

/** The saved designs, newest first. */
export const useDesignList = () => useLoad(KEY, loadDesigns, { reloadOn: ['creatives'] })

/**
 * Keeps the list of designs in memory while a design or another tab is open. The list reloads when
 * it is displayed again.
 */
export function useKeepDesignListInMemory(): void {
  // This doesn't load the list, but its data stays in memory as long as any component uses it.
  const designs = useLoad(KEY, loadDesigns, { enabled: false })
  // Show saved designs in the list, and remove archived ones, before it reloads.
  const updateList = useEffectEvent(designs.setData)
  useEffect(() => subscribeToDesigns((update) => updateList(update)), [])
}
