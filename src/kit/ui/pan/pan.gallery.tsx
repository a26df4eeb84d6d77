/*
 * Demonstrates dragging and zooming a drawing in a scrolling box, where the slider and the
 * gestures change the same zoom state.
 */
import { useState } from 'react'
import type { GalleryEntry } from '../../gallery/entries.ts'
import { RangeField } from '../fields/RangeField.tsx'
import { usePanAndZoom } from './usePanAndZoom.ts'

export default {
  title: 'Panning',
  examples: {
    'A plan that is larger than its place': () => {
      // Kept in state instead of a ref, so that the hook's effects run again once the element
      // exists.
      const [area, setArea] = useState<HTMLElement | null>(null)
      const [zoom, setZoom] = useState(2)
      // The hook doesn't limit the scale, so the slider's range is applied here: a wheel step up
      // from 4 requests 4.15 and stays at 4.
      usePanAndZoom(area, { zoom, onZoom: (next) => setZoom(Math.min(4, Math.max(1, next))) })
      return (
        <>
          <RangeField label="Zoom" min={1} max={4} step={0.25} value={zoom} onChange={setZoom} />
          <div
            ref={setArea}
            role="region"
            aria-label="Drawing"
            // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- For scrolling by keyboard.
            tabIndex={0}
            style={{ height: 180, overflow: 'auto', touchAction: 'pan-x pan-y', cursor: 'grab' }}
          >
            <svg viewBox="0 0 40 20" style={{ width: `${zoom * 100}%`, maxWidth: 'none' }}>
              <path d="M4 18V9l16-7 16 7v9z" fill="none" stroke="currentcolor" />
            </svg>
          </div>
        </>
      )
    },
  },
} satisfies GalleryEntry
