import type { GalleryEntry } from '../../gallery/entries.ts'
import { ResizeEdge } from './ResizeEdge.tsx'
import { useStoredWidth } from './useStoredWidth.ts'

const LIMITS = { usual: 300, least: 160, most: 520 }

export default {
  title: 'Resizing',
  examples: {
    'A width that is kept': () => {
      const { width, ...edge } = useStoredWidth('qv-gallery-width', LIMITS, 'right')
      return (
        <div className="qv-gallery-side" style={{ position: 'relative', width, maxWidth: '100%' }}>
          Layers of the design
          <ResizeEdge label="Resize layers" side="right" width={width} {...LIMITS} {...edge} />
        </div>
      )
    },
  },
} satisfies GalleryEntry
