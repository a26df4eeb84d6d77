import { useEffect, useEffectEvent } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { loadDesigns } from './loadDesigns.ts'
import { subscribeToDesigns } from './shownDesigns.ts'

const KEY = ['creative designs']

/** The saved designs, the newest first. */
export const useDesigns = () => useLoad(KEY, loadDesigns, { reloadOn: ['creatives'] })

/** For the panel: they stay known while a design is open, or a tab without them, and load again after that. */
export function useKnownDesigns(): void {
  const designs = useLoad(KEY, loadDesigns, { when: false })
  const change = useEffectEvent(designs.change)
  useEffect(() => subscribeToDesigns((update) => change(update)), [])
}
