import { useEffect } from 'react'
import { useStore } from '../kit/data/index.ts'
import { useValueDelayedDuringClick } from '../kit/ui/index.ts'
import { assistantResults, type NewResult, type ResultKind } from './results.ts'

/** Returns the newest design or video that the assistant has created, unless it is already open. */
export function useNewlyCreatedItem(
  kind: ResultKind,
  scope: string,
  openId?: number | null,
): { result: NewResult | null; dismiss: () => void } {
  const result = useValueDelayedDuringClick(
    useStore(assistantResults.store, (newest) => assistantResults.getNewest(newest, kind, scope)),
  )
  const isOpen = result !== null && result.id === openId
  useEffect(() => {
    if (isOpen) assistantResults.dismiss(kind, scope, result.id)
  }, [isOpen, kind, scope, result])
  return {
    result: isOpen ? null : result,
    dismiss: () => result && assistantResults.dismiss(kind, scope, result.id),
  }
}
