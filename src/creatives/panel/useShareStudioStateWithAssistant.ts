import { useEffect } from 'react'
import {
  useReloadOnResourceChange,
  usePanelAdapter,
  usePanelTabRequests,
  type PanelFacts,
} from '../../kit/context/index.ts'
import { registerListReload, useStore } from '../../kit/data/index.ts'
import { refreshOpenDesign } from '../designs/openings/refreshOpenDesign.ts'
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
  useReportDisplayedTab(studio)
  useReloadOnResourceChange(['creatives'], (isStillValid) =>
    refreshOpenDesign(studio, isStillValid),
  )
  useEffect(() => registerListReload(() => refreshOpenDesign(studio, () => true)), [studio])
  useReportRetainedDesign(studio)

  const isBusy = useStore(studio, ({ tabStatuses }) => isWholeStudioBusy(tabStatuses))
  usePanelTabRequests('creatives', isOpen && !isBusy && !studio.isUnsaved(), (requestedTab) => {
    const matchingTab = studio.tabs.find(({ key }) => matchesTabName(requestedTab, key))
    if (matchingTab) studio.showTab(matchingTab.key)
  })
}

function useReportDisplayedTab(studio: StudioCore): void {
  const { design } = studio
  const { tab, tabStatuses, tabDescriptions } = useStore(studio)
  const selectedIds = useStore(design, getDesignAndSelectionIds)
  const { isDesignOpen, dirty, view } = useStore(design, (state) => ({
    isDesignOpen: state.document !== null,
    dirty: state.dirty,
    view: state.viewedVersion && state.section === 'Design' ? 'Historical design' : state.section,
  }))
  const isDesignsTab = tab === 'Designs'
  const facts: PanelFacts = {
    view: isDesignsTab && isDesignOpen ? view : tab,
    selected: { ...(isDesignsTab && selectedIds), ...tabDescriptions[tab] },
    // `draft` and `visualDraft` change with each keystroke, so they are only read when the assistant
    // needs them.
    get draft() {
      return isDesignsTab
        ? describeDisplayedDesign(design.getState())
        : describeOpenDesign(design.getState(), studio.getTabDescription(tab))
    },
    visualDraft: () =>
      isDesignsTab && !studio.isBusy() ? getUnsavedDesignForAssistant(design.getState()) : null,
    dirty: isDesignsTab ? dirty : tab === 'Brand kits' && (tabStatuses[tab]?.unsaved ?? false),
    loading: isWholeStudioBusy(tabStatuses),
    guidance: CREATIVES_PANEL_GUIDANCE,
  }
  usePanelAdapter(SELF_REPORTING_TABS.includes(tab) ? {} : facts)
}

/** Reports the open design while another tab is displayed. It stays open in the meantime. */
function useReportRetainedDesign(studio: StudioCore): void {
  const { tab, tabStatuses } = useStore(studio)
  const { isDesignOpen, dirty, design_id, revision } = useStore(studio.design, (state) => ({
    isDesignOpen: state.document !== null,
    dirty: state.dirty,
    design_id: state.saved?.id,
    revision: state.saved?.revision,
  }))
  usePanelAdapter(
    isDesignOpen && tab !== 'Designs'
      ? {
          view: 'Retained design',
          selected: { design_id, revision },
          dirty,
          loading: isWholeStudioBusy(tabStatuses),
        }
      : {},
  )
}

const matchesTabName = (requestedTab: string, key: TabKey): boolean =>
  [key, CREATIVE_TABS[key]].some((name) => name.toLowerCase() === requestedTab.toLowerCase())
