import { useEffect, useEffectEvent, useState } from 'react'
import type { OwnHost } from '../../kit/panels/index.ts'

export type IntegrationsView = 'connected' | 'add'

/** The section to expand and scroll to in the "Add Integrations" view. Each category has one. */
export interface SectionToOpen {
  /** The category itself, or one of its services. Null if nothing has to be opened. */
  categoryOrServiceKey: string | null
  /** Increases each time, so that the same category can be opened again. */
  openSignal: number
}

/**
 * Holds which view is open. If the panel is opened with a category, such as "finance", it shows the
 * services of that category.
 */
export function useIntegrationsNavigation(
  host: OwnHost<'integrations'>,
  initialCategory: string | null,
) {
  const [view, setView] = useState<IntegrationsView>('connected')
  const [sectionToOpen, setSectionToOpen] = useState<SectionToOpen>({
    categoryOrServiceKey: null,
    openSignal: 0,
  })
  const openAddViewAtCategory = (categoryOrServiceKey: string | null) => {
    setView('add')
    setSectionToOpen(({ openSignal }) => ({
      categoryOrServiceKey,
      openSignal: openSignal + 1,
    }))
  }

  // Update the state during rendering, so that the connected services aren't displayed first.
  const [handledCategory, setHandledCategory] = useState<string | null>(null)
  if (initialCategory !== handledCategory) {
    setHandledCategory(initialCategory)
    if (initialCategory) openAddViewAtCategory(initialCategory)
  }
  // Clear the category, so that the panel can be opened with the same one again.
  const clearInitialCategory = useEffectEvent(() => {
    if (initialCategory) host.changeTarget({ initialCategory: null })
  })
  useEffect(() => clearInitialCategory(), [initialCategory])

  return {
    view,
    sectionToOpen,
    openAddViewAtCategory,
    openView(newView: IntegrationsView) {
      setView(newView)
      setSectionToOpen(({ openSignal }) => ({
        categoryOrServiceKey: null,
        openSignal,
      }))
    },
  }
}
