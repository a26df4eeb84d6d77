import type { Place, SavedView } from './workspaceConfig.ts'
import type { Descriptor } from './records.ts'

/**
 * Returns the folders, boards or other locations that the user has opened before, starting with the
 * top level. Locations without a name get a label that is made from their other data, such as their
 * path or ID.
 */
export const getSavedViewsWithRoot = (
  { snapshot }: Place,
  root: SavedView,
  labels: { view: (key: string) => string; place: (descriptor: Descriptor) => string },
): SavedView[] => [
  root,
  ...(snapshot?.available_views ?? [])
    .filter(({ scope }) => scope !== root.scope)
    .map(({ scope, descriptor, label }) => {
      if (!descriptor) return { scope, label: label || scope }
      // Label repositories with their name, branch and path, which only the descriptor contains.
      if (!label || descriptor['repo']) return { scope, label: labels.place(descriptor) }
      const view = labels.view(descriptor.view)
      return { scope, label: label.includes(view) ? label : `${label} · ${view}` }
    }),
]
