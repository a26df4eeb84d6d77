import type { SavedView, WorkspaceView } from './workspaceConfig.ts'
import type { Descriptor } from './records.ts'

interface ViewLabels {
  /** Returns the label for the type of a view, such as "Files". */
  getTypeLabel: (viewType: string) => string
  /** Returns a label for a view without a name, made from its location, such as its path or ID. */
  getLocationLabel: (descriptor: Descriptor) => string
}

/**
 * Returns the folders, boards or other locations that the user has opened before, starting with the
 * top level.
 */
export const getSavedViewsWithRoot = (
  { snapshot }: WorkspaceView,
  root: SavedView,
  { getTypeLabel, getLocationLabel }: ViewLabels,
): SavedView[] => [
  root,
  ...(snapshot?.available_views ?? [])
    .filter(({ scope }) => scope !== root.scope)
    .map(({ scope, descriptor, label }) => {
      if (!descriptor) return { scope, label: label || scope }
      // Label repositories with their name, branch and path, which only the descriptor contains.
      if (!label || descriptor['repo']) return { scope, label: getLocationLabel(descriptor) }
      const typeLabel = getTypeLabel(descriptor.view)
      return { scope, label: label.includes(typeLabel) ? label : `${label} · ${typeLabel}` }
    }),
]
