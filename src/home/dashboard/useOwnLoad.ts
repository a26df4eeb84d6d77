import { useEffect, useEffectEvent, useRef } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import { listen } from '../../lib/events.ts'
import type { SectionName } from './records.ts'

interface OwnLoadOptions {
  when?: boolean
  keepOld?: boolean
  /** Whether it is worth loading now; else it is made up for when `wake` is called or at a check. */
  isNeeded?: () => boolean
}

/**
 * What a module reads from the service by itself. It has no timer: it reads again when its section
 * of the dashboard has changed, and makes up for a failure when the dashboard is checked.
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
    // An answer under way may be what a tool was just asked for: news waits until it is there.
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
