import type { ReactNode } from 'react'

/**
 * The default export of every `*.gallery.tsx` file in `src`:
 * `{ title: 'Notice', examples: { 'With retry': () => <Notice … /> } }`. Examples can use hooks.
 */
export interface GalleryEntry {
  title: string
  examples: Record<string, () => ReactNode>
}

const files = import.meta.glob<{ default: GalleryEntry }>('../../**/*.gallery.tsx', { eager: true })

export const ENTRIES = Object.entries(files)
  .map(([file, module]) => ({ ...module.default, id: file.replace(/^.*\/|\.gallery\.tsx$/g, '') }))
  .toSorted((a, b) => getGallerySortKey(a).localeCompare(getGallerySortKey(b)))

/**
 * Returns the text by which a gallery entry is sorted. The basic styles come first, and all other
 * entries are sorted by title.
 */
function getGallerySortKey({ id, title }: { id: string; title: string }): string {
  return id === 'ground' ? '' : title
}
