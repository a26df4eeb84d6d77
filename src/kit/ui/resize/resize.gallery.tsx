/*
 * Shows a resizable box in the gallery: `useResizableStoredWidth` supplies its width and the
 * handlers through which `ResizeHandle` reports drags and key presses.
 */
import type { GalleryEntry } from '../../gallery/entries.ts'
import { useElementWidth } from '../useElementWidth.ts'
import { ResizeHandle } from './ResizeHandle.tsx'
import { useResizableStoredWidth } from './useResizableStoredWidth.ts'

const LIMITS = { initial: 300, min: 160, max: 520 }

export default {
  title: 'Resizing',
  examples: {
    'A width that is kept': () => {
      const measured = useElementWidth()
      // The hook needs the side for drags and the handle for arrow keys, so both must get 'right'.
      // Dragging 50 pixels rightwards then turns 300 into 350.
      const { width, ...edge } = useResizableStoredWidth('qv-gallery-width', LIMITS, 'right')
      return (
        <div
          ref={measured.ref}
          className="qv-gallery-side"
          style={{ position: 'relative', width, maxWidth: '100%' }}
        >
          Layers of the design{measured.width >= 400 && ', with room for their colors'}
          <ResizeHandle label="Resize layers" side="right" width={width} {...LIMITS} {...edge} />
        </div>
      )
    },
  },
} satisfies GalleryEntry
