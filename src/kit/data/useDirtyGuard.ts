import { useEffect, useEffectEvent } from 'react'
import { confirmAction } from '../ui/index.ts'

/**
 * Asks before unsaved edits are dropped: `if (mayDiscard()) showList()`. The app asks by itself
 * before it closes a panel that reports them through `onDirtyChange`.
 */
export function useDirtyGuard(
  dirty: boolean,
  question: string,
  onDirtyChange?: (dirty: boolean) => void,
): () => boolean {
  const report = useEffectEvent((value: boolean) => onDirtyChange?.(value))
  useEffect(() => {
    report(dirty)
    return () => report(false)
  }, [dirty])
  return () => !dirty || confirmAction(question)
}
