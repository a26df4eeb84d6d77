import { useEffect, useEffectEvent } from 'react'
import { pageLayers } from './layers.ts'

/** Takes Escape while `open`, unless something lies above. */
export function useLayer(open: boolean, onEscape: () => void): void {
  const escape = useEffectEvent(onEscape)
  useEffect(() => (open ? pageLayers().add({ onEscape: () => escape() }) : undefined), [open])
}
