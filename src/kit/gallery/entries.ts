import type { ReactNode } from 'react'

/**
 * What a `*.gallery.tsx` file anywhere in `src` exports by default:
 * `{ title: 'Notice', examples: { 'With retry': () => <Notice … /> } }`. Hooks work in examples.
 */
export interface GalleryEntry {
  title: string
  examples: Record<string, () => ReactNode>
}

const files = import.meta.glob<{ default: GalleryEntry }>('../../**/*.gallery.tsx', { eager: true })

export const ENTRIES = Object.entries(files)
  .map(([file, module]) => ({ ...module.default, id: file.replace(/^.*\/|\.gallery\.tsx$/g, '') }))
  .toSorted((a, b) => place(a).localeCompare(place(b)))

/** The ground that everything stands on comes first, the rest by name. */
function place({ id, title }: { id: string; title: string }): string {
  return id === 'ground' ? '' : title
}
