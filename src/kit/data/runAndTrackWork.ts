import { createStore } from 'zustand/vanilla'
import { useStore } from './useStore.ts'

const running = createStore<{ names: readonly string[] }>(() => ({ names: [] }))

/**
 * Runs work that takes minutes and registers it by name: `runAndTrackWork('copy 12', write)`. A
 * panel that was reopened in the meantime can still see that it is running.
 */
export async function runAndTrackWork<Result>(
  name: string,
  work: () => Promise<Result>,
): Promise<Result> {
  running.setState(({ names }) => ({ names: [...names, name] }))
  try {
    return await work()
  } finally {
    running.setState(({ names }) => ({ names: names.toSpliced(names.indexOf(name), 1) }))
  }
}

export const isWorkRunning = (name: string): boolean => running.getState().names.includes(name)

/**
 * Returns the names of all operations that were started with `runAndTrackWork` and are still
 * running.
 */
export const useRunningWorkNames = (): readonly string[] => useStore(running, ({ names }) => names)
