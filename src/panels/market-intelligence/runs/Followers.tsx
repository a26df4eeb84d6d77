import { useEffect, useEffectEvent, useRef } from 'react'
import { usePoll } from '../../../kit/data/index.ts'
import { Notice } from '../../../kit/ui/index.ts'
import { isFinished } from '../records.ts'
import { loadProgress, loadRuns } from '../requests.ts'
import { useSavedList } from '../results/useSavedList.ts'
import type { SlotName } from '../search/slot.ts'
import { useMarket, useMarketPanel } from '../useMarket.ts'
import { endedRunsOf } from './notices.ts'

const EVERY_MS = 6000
const LOST = 'Could not refresh research progress. Saved work remains on the server.'

/** Polls the research that runs on the server, and shows an error if that fails. */
export function RunsFollower() {
  const market = useMarketPanel()
  const reportRun = useMarket(({ reports }) => reports.runId)
  const areUnreachable = useMarket((state) => state.areRunsUnreachable)
  const ask = async (signal: AbortSignal) => {
    try {
      const runs = await loadRuns(signal)
      if (signal.aborted) return
      market.updateRuns(runs)
    } catch (failure) {
      if (signal.aborted) return
      market.markRunsUnreachable()
      throw failure
    }
  }
  usePoll(ask, { everyMs: EVERY_MS, first: 'now' })
  // Don't wait for the next poll after a report was requested.
  const askNow = useEffectEvent(() => ask(new AbortController().signal).catch(() => {}))
  useEffect(() => {
    if (reportRun !== null) void askNow()
  }, [reportRun])
  return areUnreachable && <Notice tone="error">{LOST}</Notice>
}

/** Keeps the opened list of a search area up to date, even while another area is displayed. */
export function ListFollower({ name }: { name: SlotName }) {
  const market = useMarketPanel()
  const listId = useMarket(({ slots }) => slots[name].listId)
  const isDone = useMarket(({ slots }) => {
    const { progress } = slots[name]
    return progress !== null && isFinished(progress)
  })
  const ended = useMarket(({ runs }) =>
    runs === null || listId === null ? null : endedRunsOf(runs, listId),
  )
  const place = useMarket(({ slots }) => slots[name].place)
  const list = useSavedList(listId)
  usePoll(
    async (signal) => {
      if (listId === null) return
      const progress = await loadProgress(listId, signal)
      if (signal.aborted) return
      if (isFinished(progress)) await list.reload()
      market.updateProgress(name, listId, progress)
    },
    { everyMs: EVERY_MS, first: 'now', when: listId !== null && !isDone },
  )

  const known = useRef({ listId, ended, place })
  const reload = useEffectEvent(list.reload)
  useEffect(() => {
    const before = known.current
    known.current = { listId, ended, place }
    if (before.listId !== listId) return
    // Research that had finished before the list was opened is already included.
    const isNews = before.ended !== null && before.ended !== ended && ended
    const isOpenedAnew = before.place !== place && place
    if (isNews || isOpenedAnew) void reload()
  }, [listId, ended, place])
  return null
}
