import { useEffect, useEffectEvent, useRef } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import { onAppEvent } from '../../lib/events.ts'
import type { SectionName } from './records.ts'

interface ModuleDataOptions {
  /** Dashboard section whose changes reload the data. */
  reloadOnSection: SectionName
  /** Whether the data can be loaded at all, for example because the module has come into view. */
  when?: boolean
  keepPreviousData?: boolean
  /**
   * Returns whether to reload outdated data now. If not, the reload is postponed until
   * `reloadIfDue` is called or the dashboard has checked for updates.
   */
  isNeeded?: () => boolean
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
    when = true,
    keepPreviousData = false,
    isNeeded = () => !document.hidden,
  }: ModuleDataOptions,
): Loaded<Data> & { reloadIfDue: () => void } {
  const loaded = useLoad(['dashboard', ...[name].flat()], load, {
    enabled: when,
    keepPreviousData,
    cacheForAnHour: true,
  })
  const isOutdated = useRef(false)
  const reloadModuleIfOutdated = () => {
    const needsReload = isOutdated.current || Boolean(loaded.error)
    // Don't interrupt a pending request, because the user may have started it to get new data.
    const canReload = when && !loaded.refreshing && isNeeded()
    if (!needsReload || !canReload) return
    isOutdated.current = false
    void loaded.reload()
  }
  const handleSettled = useEffectEvent(() => isOutdated.current && reloadModuleIfOutdated())
  useEffect(() => {
    if (!loaded.refreshing) handleSettled()
  }, [loaded.refreshing])
  const handleDashboardUpdate = useEffectEvent(reloadModuleIfOutdated)
  useEffect(() => {
    const cleanups = [
      onAppEvent('quorvin:dashboard-sections-updated', ({ sections }) => {
        if (!sections?.includes(reloadOnSection)) return
        isOutdated.current = true
        handleDashboardUpdate()
      }),
      onAppEvent('quorvin:dashboard-checked', () => handleDashboardUpdate()),
    ]
    return () => cleanups.forEach((stop) => stop())
  }, [reloadOnSection])
  return { ...loaded, reloadIfDue: reloadModuleIfOutdated }
}
