import { useStore } from '../../../kit/data/index.ts'
import {
  createBackgroundWorkStore,
  type BackgroundWork,
  type BackgroundWorkState,
} from './createBackgroundWorkStore.ts'
import { isActiveWork } from './work.ts'

let sharedWork: BackgroundWork | undefined

/** Returns the store of background tasks, which the whole page shares. */
const getOrCreateBackgroundWorkStore = () => (sharedWork ??= createBackgroundWorkStore())

export function useBackgroundWork(): BackgroundWorkState & Omit<BackgroundWork, 'getState'> {
  const { getState: _, ...work } = getOrCreateBackgroundWorkStore()
  return { ...useStore(getOrCreateBackgroundWorkStore()), ...work }
}

/** Number of active tasks, and of all listed tasks. */
export const useBackgroundTaskCounts = (): { active: number; listed: number } =>
  useStore(getOrCreateBackgroundWorkStore(), ({ items }) => ({
    active: items.filter(isActiveWork).length,
    listed: items.length,
  }))
