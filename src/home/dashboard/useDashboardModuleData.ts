import { useEffect, useRef } from 'react'
import { useLoad, useStableCallback, type Loaded } from '../../kit/data/index.ts'
import { onAppEvent } from '../../lib/events.ts'
import type { SectionName } from './records.ts'

interface ModuleDataOptions {
  /** Dashboard section whose changes reload the data. */
  reloadOnSection: SectionName
  /** Whether the module needs the data, for example because it has come into view. */
  isEnabled?: boolean
  keepPreviousData?: boolean
  /**
   * Returns whether outdated data can be reloaded now. If not, the reload is postponed until
   * `reloadIfDue` is called or the dashboard has checked for updates.
   */
  canReloadNow?: () => boolean
}

/**
 * Loads data that isn't part of the dashboard's sections. It doesn't poll. Instead, it reloads when
 * the related section has changed, and retries after a failure whenever the dashboard checks for
 * updates.
 */
export function useDashboardModuleData<Data>(
  name: string | readonly string[],
  load: (signal: AbortSignal, previousData: Data | undefined) => Promise<Data>,
  {
    reloadOnSection,
    isEnabled = true,
    keepPreviousData = false,
    canReloadNow = () => !document.hidden,
  }: ModuleDataOptions,
): Loaded<Data> & { reloadIfDue: () => void } {
  const loaded = useLoad(['dashboard', ...[name].flat()], load, {
    enabled: isEnabled,
    keepPreviousData,
    cacheForAnHour: true,
  })
  /** Whether the section has changed since the data was requested. */
  const isOutdated = useRef(false)

  const reloadIfDue = useStableCallback(() => {
    const isDue = isOutdated.current || Boolean(loaded.error)
    // Don't interrupt a pending request, because the user may have started it to get new data.
    if (!isDue || !isEnabled || loaded.refreshing || !canReloadNow()) return
    isOutdated.current = false
    void loaded.reload()
  })

  useEffect(() => {
    const cleanups = [
      onAppEvent('quorvin:dashboard-sections-updated', ({ sections }) => {
        if (!sections?.includes(reloadOnSection)) return
        isOutdated.current = true
        reloadIfDue()
      }),
      onAppEvent('quorvin:dashboard-checked', () => reloadIfDue()),
    ]
    return () => cleanups.forEach((stop) => stop())
  }, [reloadOnSection, reloadIfDue])

  useEffect(() => {
    // Reload if the section has changed during the request. If the request has only failed, wait for
    // the next check for updates.
    if (!loaded.refreshing && isOutdated.current) reloadIfDue()
  }, [loaded.refreshing, reloadIfDue])

  return { ...loaded, reloadIfDue }
}
