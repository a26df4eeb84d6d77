/*
 * Registers one gallery example that shows EditorialProgress in its active state with a sample
 * label.
 */
import type { GalleryEntry } from '../kit/gallery/entries.ts'
import { EditorialProgress } from './EditorialProgress.tsx'

export default {
  title: 'Work on articles and newsletters',
  examples: {
    'While the service works': () => <EditorialProgress isActive label="Updating this article…" />,
  },
} satisfies GalleryEntry
