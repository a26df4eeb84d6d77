import { useEffect, useEffectEvent, type RefObject } from 'react'
import { pageLayers } from '../../page/layers.ts'

/**
 * Handles Escape while `open`, unless there is another layer on top. If a panel can cover the
 * element, pass it as `ground`.
 */
export function useLayer(
  open: boolean,
  onEscape: () => void,
  ground?: RefObject<Element | null>,
): void {
  const escape = useEffectEvent(onEscape)
  useEffect(() => {
    if (!open) return undefined
    return pageLayers().add({ ground: ground?.current ?? null, onEscape: () => escape() })
  }, [open, ground])
}
