import { use, useEffect, useRef } from 'react'
import { OpenContext } from '../context/panelContexts.ts'
import { messageOf } from '../../lib/messageOf.ts'
import { alertAfterTyping } from '../page/ask.ts'

/**
 * For work that goes on after its place was left: nobody would see there why it has failed.
 * Answers whether it was left, and the words have been read.
 */
export function useAlertIfLeft(isShown = true): (text: string, failure?: unknown) => boolean {
  const isOpen = use(OpenContext)
  const isSeen = useRef(false)
  useEffect(() => {
    isSeen.current = isOpen && isShown
    return () => {
      isSeen.current = false
    }
  }, [isOpen, isShown])
  return (text, failure) => {
    if (!isSeen.current) alertOnce(text, failure)
    return !isSeen.current
  }
}

const told = new WeakSet<object>()

/** A failure that several wait for is told once. */
export function alertOnce(text: string, failure: unknown): void {
  if (failure instanceof Error && told.has(failure)) return
  if (failure instanceof Error) told.add(failure)
  alertAfterTyping(text)
}

/**
 * For work whose action outlives this place, or shows beside the record why it has failed:
 * `await orTell(row.name, () => remove(row))`. Other actions do so by themselves: see `run` of `useAction`.
 */
export function useOrTell() {
  const tellIfLeft = useAlertIfLeft()
  return async <Result>(record: string, work: () => Promise<Result>): Promise<Result> => {
    try {
      return await work()
    } catch (failure) {
      tellIfLeft(`${record}: ${messageOf(failure)}`, failure)
      throw failure
    }
  }
}
