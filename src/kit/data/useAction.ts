import { useEffect, useRef, useState } from 'react'
import { RequestError } from '../../lib/http.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { READ_MS, useOutcomes } from './outcomes.ts'
import { reloadIfStale, reloadLists } from './shownLists.ts'
import { useAlertIfLeft } from './useAlertIfLeft.ts'

type Work = () => unknown

/** `run('save', save)`, or `run('delete 12', title, remove)`. */
type Run = (
  name: string,
  ...work: [work: Work] | [record: string | undefined, work: Work]
) => Promise<boolean>

export interface Action {
  /**
   * Does something for the user and tells whether it worked. While it runs, the same name again
   * does nothing: a second press is no second order. Of several records `record` says whose error stands
   * above their list; whoever has left hears of it, too.
   */
  run: Run
  /** The same where each press counts, such as a choice that somebody takes back while it is being saved. */
  runEach: Run
  /** Something runs. */
  busy: boolean
  /** The names of what runs. */
  running: readonly string[]
  isBusy: (name: string) => boolean
  /**
   * Why it failed, until it is tried again; of several in quick succession each is told. A success in the same
   * panel ends it, too, once there was time to read it.
   */
  error: string | null
  /** Why the one of this name failed, for a place of its own: it doesn’t say whose it is. */
  errorOf: (name: string) => string | null
  clearError: () => void
}

interface Failure {
  name: string
  record: string | undefined
  reason: string
  shownAt: number
}

/**
 * What the user does in one place of a panel, with one line for its errors. When somebody else has
 * deleted or changed the record meanwhile, what is on screen loads again before the error shows.
 */
export function useAction(onGone: () => unknown = reloadLists): Action {
  const running = useRef<readonly string[]>([])
  const [busy, setBusy] = useState<readonly string[]>([])
  const [failed, setFailed] = useState(NONE)
  const outcomes = useOutcomes()
  const tellIfLeft = useAlertIfLeft()
  useEffect(
    () => (failed.length > 0 ? outcomes.follow(() => setFailed(NONE)) : undefined),
    [outcomes, failed],
  )

  const setRunning = (names: readonly string[]) => {
    running.current = names
    setBusy(names)
  }

  const runEach: Run = async (name, ...given) => {
    const [record, work] = given.length === 1 ? [undefined, ...given] : given
    setRunning([...running.current, name])
    const isNews = ({ name: other, shownAt }: Failure) =>
      other !== name && performance.now() - shownAt <= READ_MS
    setFailed((known) => (known.every(isNews) ? known : known.filter(isNews)))
    const hasWorked = outcomes.begin()
    try {
      await work()
      hasWorked()
      return true
    } catch (failure) {
      const reason = messageOf(failure)
      if (record && !isAborted(failure)) tellIfLeft(`${record}: ${reason}`, failure)
      await reloadIfStale(failure, onGone)
      const latest = { name, record, reason, shownAt: performance.now() }
      if (!isAborted(failure)) setFailed((known) => [...known.filter(isNews), latest])
      return false
    } finally {
      setRunning(running.current.toSpliced(running.current.indexOf(name), 1))
    }
  }

  return {
    run: async (name, ...work) => !running.current.includes(name) && runEach(name, ...work),
    runEach,
    busy: busy.length > 0,
    running: busy,
    isBusy: (name) => busy.includes(name),
    error: inWords(failed),
    errorOf: (name) => failed.find((failure) => failure.name === name)?.reason || null,
    clearError: () => setFailed(NONE),
  }
}

const NONE: readonly Failure[] = []

/** Records with the same reason share it: “Nails, Slate: The van is on the road.” */
function inWords(failures: readonly Failure[]): string | null {
  const reasons = new Set(failures.map(({ reason }) => reason))
  const sentences = Array.from(reasons, (reason) => {
    const records = failures.flatMap((each) => (each.reason === reason && each.record) || [])
    return [[...new Set(records)].join(', '), reason].filter(Boolean).join(': ')
  })
  return sentences.join(' ') || null
}

export const isAborted = (failure: unknown) =>
  failure instanceof RequestError && failure.kind === 'aborted'
