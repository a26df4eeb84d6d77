import { useEffect, useEffectEvent, useRef } from 'react'
import { useLoad, useProjects } from '../../kit/data/index.ts'
import {
  loadAliases,
  loadBudgets,
  loadEntries,
  loadRunningTimer,
  loadTimeSourceStatus,
  loadWorkers,
} from './requests.ts'
import { TIME_SOURCES, type EntryFilters, type TimeSource } from './time.ts'

/** Loads the data that the views of the time tracking panel share. */
export function useTimeData(entryFilters: EntryFilters, showsArchivedWorkers: boolean) {
  const reloadOptions = { reloadOn: ['time_tracking'] } as const
  const entries = useLoad(
    ['time entries', entryFilters],
    (signal) => loadEntries(entryFilters, signal),
    { ...reloadOptions, keepPreviousData: true },
  )
  const timer = useLoad(['running timer'], loadRunningTimer, reloadOptions)
  const budgets = useLoad(['hour budgets'], loadBudgets, reloadOptions)
  const workers = useLoad(
    ['time workers', showsArchivedWorkers],
    (signal) => loadWorkers(showsArchivedWorkers, signal),
    { ...reloadOptions, keepPreviousData: true },
  )
  const aliases = useLoad(
    ['time names', showsArchivedWorkers],
    (signal) => loadAliases(showsArchivedWorkers, signal),
    { ...reloadOptions, keepPreviousData: true },
  )
  const projects = useProjects()
  const sources = {
    harvest: useTimeSourceStatus('harvest'),
    upwork: useTimeSourceStatus('upwork'),
    paymo: useTimeSourceStatus('paymo'),
  }
  const reloadSources = () =>
    Promise.all(Object.values(sources).map((sourceStatus) => sourceStatus.reload()))

  // When the user changes the week or a filter, reload the other data as well, so that it is as
  // current as the entries.
  useReloadOnChange(JSON.stringify([entryFilters, showsArchivedWorkers]), () => {
    for (const load of [timer, budgets, workers, aliases, projects]) void load.reload()
    void reloadSources()
  })

  return { entries, timer, budgets, workers, aliases, projects, sources, reloadSources }
}

function useTimeSourceStatus(key: TimeSource['key']) {
  const source = TIME_SOURCES.find((other) => other.key === key)!
  return useLoad(['time source', key], (signal) => loadTimeSourceStatus(source, signal))
}

/** Calls `reload` when the key changes, but not when the panel opens. */
function useReloadOnChange(key: string, reload: () => void) {
  const previousKey = useRef(key)
  const reloadLatestData = useEffectEvent(reload)
  useEffect(() => {
    if (previousKey.current === key) return
    previousKey.current = key
    reloadLatestData()
  }, [key])
}
