import { useEffect, useEffectEvent, useRef } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import { listen } from '../../lib/events.ts'
import type { SectionName } from './records.ts'

interface OwnLoadOptions {
  when?: boolean
  keepOld?: boolean
  /**
   * Returns whether to load now. Otherwise loading is postponed until `wake` is called or the
   * dashboard is checked.
   */
  isNeeded?: () => boolean
}

/**
 * Loads data that isn't part of the dashboard's sections. It doesn't poll: it reloads when the
 * module's section has changed, and retries after a failure when the dashboard is checked.
 */
export function useOwnLoad<Data>(
  name: string | readonly string[],
  section: SectionName,
  load: (signal: AbortSignal, shown: Data | undefined) => Promise<Data>,
  { when = true, keepOld = false, isNeeded = () => !document.hidden }: OwnLoadOptions = {},
): Loaded<Data> & { wake: () => void } {
  const own = useLoad(['dashboard', ...[name].flat()], load, { when, keepOld, keepForAnHour: true })
  const isLate = useRef(false)
  const catchUp = () => {
    // Wait for the pending request: the user may just have asked for fresh data.
    if (!when || own.refreshing || !(isLate.current || own.error) || !isNeeded()) return
    isLate.current = false
    void own.reload()
  }
  const settled = useEffectEvent(() => isLate.current && catchUp())
  useEffect(() => {
    if (!own.refreshing) settled()
  }, [own.refreshing])
  const hear = useEffectEvent((sections?: string[]) => {
    if (sections?.includes(section)) isLate.current = true
    catchUp()
  })
  useEffect(() => {
    const stops = [
      listen('quorvin:dashboard-sections-updated', ({ sections }) => {
        if (sections?.includes(section)) hear(sections)
      }),
      listen('quorvin:dashboard-checked', () => hear()),
    ]
    return () => stops.forEach((stop) => stop())
  }, [section])
  return { ...own, wake: catchUp }
}
