import { useEffect, useReducer, useState, type PointerEvent } from 'react'
import { startResizeDrag } from '../../../lib/startResizeDrag.ts'
import { localStore } from '../../../lib/storage.ts'

interface WidthLimits {
  /** Default width in pixels, used until the user has resized the element. */
  initial: number
  min: number
  max: number
}

/**
 * The width of an element that the user can resize. It is stored in the browser under `key`:
 * `const { width, ...edge } = useResizableStoredWidth(key, limits)`, then
 * `<ResizeHandle label="…" width={width} {...edge} />`.
 */
export function useResizableStoredWidth(
  key: string,
  { initial, min, max }: WidthLimits,
  side: 'left' | 'right' = 'left',
) {
  const [chosen, setChosen] = useState(() => Number(localStore.read(key)) || null)
  useRerenderOnWindowResize()
  const clampWidth = (width: number) => Math.max(min, Math.min(max, Math.round(width)))
  const width = clampWidth(chosen ?? initial)
  const setAndStoreWidth = (newWidth: number) => {
    setChosen(newWidth)
    localStore.write(key, String(newWidth))
  }
  return {
    width,
    onResizeStep: (change: number) => setAndStoreWidth(clampWidth(width + change)),
    onResizeTo: (next: number | null) => setAndStoreWidth(clampWidth(next ?? initial)),
    onResizeStart(event: PointerEvent<HTMLElement>) {
      const start = event.clientX
      let next = width
      startResizeDrag(
        event,
        (x) => {
          next = clampWidth(width + (side === 'left' ? start - x : x - start))
          setChosen(next)
        },
        () => {
          if (next !== width) setAndStoreWidth(next)
        },
        () => setChosen(chosen),
      )
    },
  }
}

/**
 * Re-renders when the window is resized, because the minimum and maximum width may depend on it.
 */
function useRerenderOnWindowResize() {
  const [, rerender] = useReducer((times: number) => times + 1, 0)
  useEffect(() => {
    window.addEventListener('resize', rerender)
    return () => window.removeEventListener('resize', rerender)
  }, [])
}
