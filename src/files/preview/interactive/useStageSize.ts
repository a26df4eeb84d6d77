import { useLayoutEffect, useState } from 'react'
import type { Size } from './viewports.ts'

/**
 * Returns the room for the page: the whole stage for a design, and a margin around the page for all
 * others.
 */
export function useStageSize(stage: HTMLElement | null, isDesign: boolean): Size {
  const [size, setSize] = useState<Size>({ width: 600, height: 600 })
  useLayoutEffect(() => {
    if (!stage) return undefined
    const [margin, minSize] = isDesign ? [0, 1] : [24, 240]
    const measure = () => {
      const fit = (length: number) => Math.max(minSize, Math.floor(length) - margin)
      setSize({ width: fit(stage.clientWidth), height: fit(stage.clientHeight) })
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(stage)
    return () => observer.disconnect()
  }, [stage, isDesign])
  return size
}
