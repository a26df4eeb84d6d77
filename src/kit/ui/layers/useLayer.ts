import { useEffect, useEffectEvent, type RefObject } from 'react'
import { pageLayers } from './layers.ts'

interface LayerOptions {
  /** Its box; without one no press counts as outside. */
  element?: RefObject<HTMLElement | null>
  onPressOutside?: () => void
}

/** Holds a place in the page's stack of layers while `open`. */
export function useLayer(open: boolean, onEscape: () => void, options: LayerOptions = {}): void {
  const { element } = options
  const escape = useEffectEvent(onEscape)
  const pressOutside = useEffectEvent(() => options.onPressOutside?.())
  useEffect(() => {
    if (!open) return undefined
    return pageLayers().add({
      element: element?.current ?? null,
      onEscape: () => escape(),
      onPressOutside: () => pressOutside(),
    })
  }, [open, element])
}
