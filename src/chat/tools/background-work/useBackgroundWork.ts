import { useSyncExternalStore } from 'react'
import {
  createBackgroundWork,
  type BackgroundWork,
  type BackgroundWorkState,
} from './createBackgroundWork.ts'
import { isActiveWork } from './work.ts'

let shared: BackgroundWork | undefined

/** The whole page follows one list. */
const backgroundWork = () => (shared ??= createBackgroundWork())

export function useBackgroundWork(): BackgroundWorkState & Omit<BackgroundWork, 'getState'> {
  const { getState, ...work } = backgroundWork()
  return { ...useSyncExternalStore(work.subscribe, getState), ...work }
}

/** How many tasks are active, and how many there are to tell of. */
export function useWorkCounts(): { active: number; listed: number } {
  const { subscribe, getState } = backgroundWork()
  const active = useSyncExternalStore(subscribe, () => getState().items.filter(isActiveWork).length)
  const listed = useSyncExternalStore(subscribe, () => getState().items.length)
  return { active, listed }
}
