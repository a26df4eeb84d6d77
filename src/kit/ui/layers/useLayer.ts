import { useEffect, useEffectEvent, type RefObject } from 'react'
import { pageLayers } from '../../page/layers.ts'

/** Takes Escape while `open`, unless something lies above: say what it is where a panel may cover it. */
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
