import type { Place, SavedView } from './description.ts'
import type { Descriptor } from './records.ts'

/**
 * The places that the user has opened before, below the one where all begins. They are called by
 * their names where the service knows them, and otherwise by their ids.
 */
export const savedPlaces = (
  { snapshot }: Place,
  root: SavedView,
  words: { view: (key: string) => string; place: (descriptor: Descriptor) => string },
): SavedView[] => [
  root,
  ...(snapshot?.available_views ?? [])
    .filter(({ scope }) => scope !== root.scope)
    .map(({ scope, descriptor, label }) => {
      if (!descriptor) return { scope, label: label || scope }
      // A repository has its name, branch and path in the descriptor.
      if (!label || descriptor['repo']) return { scope, label: words.place(descriptor) }
      const view = words.view(descriptor.view)
      return { scope, label: label.includes(view) ? label : `${label} · ${view}` }
    }),
]
