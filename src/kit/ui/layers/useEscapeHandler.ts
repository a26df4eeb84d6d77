import { useEffect, useEffectEvent, type RefObject } from 'react'
import { getPageLayerStack } from '../../page/layers.ts'

/**
 * Calls `onEscape` when Escape is pressed while `open` is true, unless there is another layer on
 * top. If a panel can cover the element that Escape closes, pass the element as `container`, so
 * that Escape is ignored while it is covered.
 */
export function useEscapeHandler(
  open: boolean,
  onEscape: () => void,
  container?: RefObject<Element | null>,
): void {
  const handleEscape = useEffectEvent(onEscape)
  useEffect(() => {
    if (!open) return undefined
    return getPageLayerStack().add({
      container: container?.current ?? null,
      onEscape: () => handleEscape(),
    })
  }, [open, container])
}
