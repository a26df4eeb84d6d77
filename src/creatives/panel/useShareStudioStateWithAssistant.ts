import { useEffect } from 'react'
import {
  useReloadOnResourceChange,
  usePanelAdapter,
  usePanelTabRequests,
  type PanelFacts,
} from '../../kit/context/index.ts'
import { registerListReload, useStore } from '../../kit/data/index.ts'
import { refreshOpenDesign } from '../designs/openings/openings.ts'
import { getLastSelectedObject, getCurrentPage } from '../designs/session/objects.ts'
import {
  describeOpenDesign,
  getDesignAndSelectionIds,
  describeDisplayedDesign,
  getUnsavedDesignForAssistant,
} from './assistantFacts.ts'
import { isWholeStudioBusy, type StudioCore } from './createStudioCore.ts'
import { CREATIVES_PANEL_GUIDANCE } from './guidance.ts'
import { CREATIVE_TABS, type TabKey } from './tabs.ts'

/** Tabs that report their own content to the assistant, so that this hook doesn't have to. */
const SELF_REPORTING_TABS: readonly TabKey[] = ['Media', 'Video', '3D & Print']

/**
 * Tells the assistant what the Creatives panel shows, and lets the assistant open one of its tabs.
 */
export function useShareStudioStateWithAssistant(studio: StudioCore, isOpen: boolean): void {
  const { tab, tabStatuses, tabDescriptions } = useStore(studio)
  const { isDesignOpen, dirty, view } = useStore(studio.design, (state) => ({
    isDesignOpen: state.document !== null,
    dirty: state.dirty,
    view: state.viewedVersion && state.section === 'Design' ? 'Historical design' : state.section,
    // The next values aren't used here, but `getDesignAndSelectionIds` below depends on them. When
    // they change, this hook has to run again. It doesn't need to when the user types, because
    // `draft` is only read when the assistant needs it.
    saved: state.saved,
    page: state.page,
    title: getCurrentPage(state)?.title,
    object: getLastSelectedObject(state)?.id,
  }))
  const loading = isWholeStudioBusy(tabStatuses)
  const isDesignsTab = tab === 'Designs'
  const state = studio.design.getState()
  const tabFacts = tabDescriptions[tab]
  const facts: PanelFacts = {
    view: isDesignsTab && isDesignOpen ? view : tab,
    selected: { ...(isDesignsTab && getDesignAndSelectionIds(state)), ...tabFacts },
    get draft() {
      const now = studio.design.getState()
      return isDesignsTab
        ? describeDisplayedDesign(now)
        : describeOpenDesign(now, studio.getTabDescription(tab))
    },
    visualDraft: () =>
      isDesignsTab && !studio.isBusy()
        ? getUnsavedDesignForAssistant(studio.design.getState())
        : null,
    dirty: isDesignsTab ? dirty : tab === 'Brand kits' && (tabStatuses[tab]?.unsaved ?? false),
    loading,
    guidance: CREATIVES_PANEL_GUIDANCE,
  }
  usePanelAdapter(SELF_REPORTING_TABS.includes(tab) ? {} : facts)
  useReloadOnResourceChange(['creatives'], (isStillValid) =>
    refreshOpenDesign(studio, isStillValid),
  )
  useEffect(() => registerListReload(() => refreshOpenDesign(studio, () => true)), [studio])
  // The design stays open while another tab is displayed.
  const isRetained = isDesignOpen && !isDesignsTab
  const { id: design_id, revision } = state.saved ?? {}
  usePanelAdapter(
    isRetained
      ? { view: 'Retained design', selected: { design_id, revision }, dirty, loading }
      : {},
  )

  usePanelTabRequests('creatives', isOpen && !loading && !studio.isUnsaved(), (requestedTab) => {
    const matchingTab = studio.tabs.find(({ key }) => matchesTabName(requestedTab, key))
    if (matchingTab) studio.showTab(matchingTab.key)
  })
}

const matchesTabName = (requestedTab: string, key: TabKey): boolean =>
  [key, CREATIVE_TABS[key]].some((name) => name.toLowerCase() === requestedTab.toLowerCase())
