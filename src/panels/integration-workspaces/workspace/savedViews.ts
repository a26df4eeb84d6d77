import type { ViewOption, WorkspaceView } from './views.ts'
import type { Descriptor, Snapshot } from './records.ts'

/** A view that the user has opened before, as our service lists it. */
type AvailableView = Snapshot['available_views'][number]

interface LabelGetters {
  /** Returns the label for the type of a view, such as "Files". */
  getTypeLabel: (viewType: string) => string
  /** Returns a label for a view without a name, made from its location, such as its path or ID. */
  getLocationLabel: (descriptor: Descriptor) => string
}

/**
 * Returns the folders, boards or other locations that the user has opened before, starting with the
 * top level.
 */
export function getSavedViewsWithTopLevel(
  { snapshot }: WorkspaceView,
  topLevel: ViewOption,
  labelGetters: LabelGetters,
): ViewOption[] {
  const savedViews = (snapshot?.available_views ?? []).map((availableView) =>
    toSavedView(availableView, getSavedViewLabel(availableView, labelGetters)),
  )
  const savedTopLevel = savedViews.find(({ id }) => id === topLevel.id)
  const otherViews = savedViews.filter(({ id }) => id !== topLevel.id)
  return [{ ...savedTopLevel, ...topLevel }, ...otherViews]
}

function getSavedViewLabel(
  { scope, descriptor, label }: AvailableView,
  { getTypeLabel, getLocationLabel }: LabelGetters,
): string {
  if (!descriptor) return label || scope
  // Label repositories with their name, branch and path, which only the descriptor contains.
  if (!label || descriptor['repo']) return getLocationLabel(descriptor)
  const typeLabel = getTypeLabel(descriptor.view)
  return label.includes(typeLabel) ? label : `${label} · ${typeLabel}`
}

export const toSavedView = (availableView: AvailableView, menuLabel: string): ViewOption => ({
  id: availableView.scope,
  descriptor: availableView.descriptor,
  name: availableView.label,
  label: menuLabel,
})
