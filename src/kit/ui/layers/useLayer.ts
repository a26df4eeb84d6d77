import { useEffect, useEffectEvent, type RefObject } from 'react'
import { pageLayers } from './layers.ts'

interface LayerOptions {
  element?: RefObject<HTMLElement | null>
  anchor?: RefObject<HTMLElement | null>
  onPressOutside?: () => void
}

/** Holds a place in the page's stack of layers while `open`. */
export function useLayer(open: boolean, onEscape: () => void, options: LayerOptions = {}): void {
  const { element, anchor } = options
  const escape = useEffectEvent(onEscape)
  const pressOutside = useEffectEvent(() => options.onPressOutside?.())
  useEffect(() => {
    if (!open) return undefined
    return pageLayers().add({
      element: element?.current ?? null,
      anchor: anchor?.current ?? null,
      onEscape: () => escape(),
      onPressOutside: () => pressOutside(),
    })
  }, [open, element, anchor])
}
