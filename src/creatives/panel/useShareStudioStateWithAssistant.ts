import { usePanelAdapter, usePanelTabRequests, type PanelFacts } from '../../kit/context/index.ts'
import { useStore } from '../../kit/data/index.ts'
import type { OpenDesign } from '../designs/session/designState.ts'
import {
  describeOpenDesign,
  getDesignAndSelectionIds,
  describeDisplayedDesign,
  getUnsavedDesignForAssistant,
} from './assistantFacts.ts'
import type { StudioCore } from './createStudioCore.ts'
import { CREATIVES_PANEL_GUIDANCE } from './guidance.ts'
import { CREATIVE_TABS, type TabKey } from './tabs.ts'
import { isWholeStudioBusy } from './tabStatuses.ts'

/** Tabs that report their own content to the assistant, so that this hook doesn't have to. */
const SELF_REPORTING_TABS: readonly TabKey[] = ['Media', 'Video', '3D & Print']

/**
 * Tells the assistant what the Creatives panel shows, and lets the assistant open one of its tabs.
 */
export function useShareStudioStateWithAssistant(studio: StudioCore, isOpen: boolean): void {
  useReportDisplayedTab(studio)
  useReportRetainedDesign(studio)

  const isBusy = useStore(studio, ({ tabStatuses }) => isWholeStudioBusy(tabStatuses))
  usePanelTabRequests('creatives', isOpen && !isBusy && !studio.isUnsaved(), (requestedTab) => {
    const matchingTab = studio.tabs.find(({ key }) => matchesTabName(requestedTab, key))
    if (matchingTab) studio.showTab(matchingTab.key)
  })
}

function useReportDisplayedTab(studio: StudioCore): void {
  const { tab } = useStore(studio)
  const designsTabFacts = useDesignsTabFacts(studio)
  const otherTabFacts = useOtherTabFacts(studio)
  const facts = tab === 'Designs' ? designsTabFacts : otherTabFacts
  usePanelAdapter(SELF_REPORTING_TABS.includes(tab) ? {} : facts)
}

/** Returns the facts to report while the "Designs" tab is displayed. */
function useDesignsTabFacts(studio: StudioCore): PanelFacts {
  const { design } = studio
  const { tabStatuses } = useStore(studio)
  const { Designs: tabDescription } = useStore(studio.tabDescriptions)
  const selectedIds = useStore(design, getDesignAndSelectionIds)
  const { dirty, view } = useStore(design, (state) => ({
    dirty: state.dirty,
    view: getDesignsTabView(state),
  }))
  return {
    view,
    selected: { ...selectedIds, ...tabDescription },
    // `draft` and `visualDraft` change with each keystroke. They are therefore a getter and a
    // function, which only run when the assistant needs the values.
    get draft() {
      return describeDisplayedDesign(design.getState())
    },
    visualDraft: () => (studio.isBusy() ? null : getUnsavedDesignForAssistant(design.getState())),
    dirty,
    loading: isWholeStudioBusy(tabStatuses),
    guidance: CREATIVES_PANEL_GUIDANCE,
  }
}

function getDesignsTabView({ document, viewedVersion, section }: OpenDesign): string {
  if (!document) return 'Designs'
  return viewedVersion && section === 'Design' ? 'Historical design' : section
}

/** Returns the facts to report while any other tab is displayed. A design may still be open. */
function useOtherTabFacts(studio: StudioCore): PanelFacts {
  const { tab, tabStatuses } = useStore(studio)
  const tabDescriptions = useStore(studio.tabDescriptions)
  return {
    view: tab,
    selected: { ...tabDescriptions[tab] },
    get draft() {
      const tabDescription = studio.tabDescriptions.getFullDescription(tab)
      return {
        ...describeOpenDesign(studio.design.getState()),
        workspace: tabDescription ? JSON.stringify(tabDescription) : null,
      }
    },
    visualDraft: () => null,
    dirty: tab === 'Brand kits' && (tabStatuses[tab]?.unsaved ?? false),
    loading: isWholeStudioBusy(tabStatuses),
    guidance: CREATIVES_PANEL_GUIDANCE,
  }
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
