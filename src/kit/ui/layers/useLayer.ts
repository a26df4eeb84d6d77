import { useEffect, useEffectEvent, type RefObject } from 'react'
import { getPageLayers } from '../../page/layers.ts'

/**
 * Handles Escape while `open`, unless there is another layer on top. If a panel can cover the
 * element, pass it as `container`.
 */
export function useLayer(
  open: boolean,
  onEscape: () => void,
  container?: RefObject<Element | null>,
): void {
  const handleEscape = useEffectEvent(onEscape)
  useEffect(() => {
    if (!open) return undefined
    return getPageLayers().add({
      container: container?.current ?? null,
      onEscape: () => handleEscape(),
    })
  }, [open, container])
}
