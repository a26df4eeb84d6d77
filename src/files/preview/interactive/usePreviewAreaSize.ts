import { useLayoutEffect, useState } from 'react'
import type { Size } from './viewports.ts'

/**
 * Returns the size that is available for the previewed page. Designs fill the whole preview area,
 * and other pages have a margin around them.
 */
export function usePreviewAreaSize(previewArea: HTMLElement | null, isDesign: boolean): Size {
  const [size, setSize] = useState<Size>({ width: 600, height: 600 })
  useLayoutEffect(() => {
    if (!previewArea) return undefined
    const [margin, minSize] = isDesign ? [0, 1] : [24, 240]
    const updatePreviewAreaSize = () => {
      const subtractMargin = (length: number) => Math.max(minSize, Math.floor(length) - margin)
      setSize({
        width: subtractMargin(previewArea.clientWidth),
        height: subtractMargin(previewArea.clientHeight),
      })
    }
    updatePreviewAreaSize()
    const observer = new ResizeObserver(updatePreviewAreaSize)
    observer.observe(previewArea)
    return () => observer.disconnect()
  }, [previewArea, isDesign])
  return size
}
