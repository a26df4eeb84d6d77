import { useEffect, useEffectEvent } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { loadDesigns } from './loadDesigns.ts'
import { subscribeToDesigns } from './shownDesigns.ts'

const KEY = ['creative designs']

/** The saved designs, the newest first. */
export const useDesigns = () => useLoad(KEY, loadDesigns)

/** For the whole panel: they stay known and current there, whichever of its tabs shows them. */
export function useCurrentDesigns(): void {
  const designs = useLoad(KEY, loadDesigns, { reloadOn: ['creatives'] })
  const change = useEffectEvent(designs.change)
  useEffect(() => subscribeToDesigns((update) => change(update)), [])
}
