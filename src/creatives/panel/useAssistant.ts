import { useEffect } from 'react'
import {
  useReloadOn,
  usePanelAdapter,
  usePanelTabRequests,
  type PanelFacts,
} from '../../kit/context/index.ts'
import { registerReload, useStore } from '../../kit/data/index.ts'
import { refreshOpenDesign } from '../designs/openings/openings.ts'
import { primaryObject, shownPage } from '../designs/session/objects.ts'
import {
  describeDraft,
  describeSelected,
  describeShown,
  describeUnsaved,
} from './assistantFacts.ts'
import { isAnyBusy, type StudioCore } from './createStudio.ts'
import { CREATIVES_PANEL_GUIDANCE } from './guidance.ts'
import { CREATIVE_TABS, type TabKey } from './tabs.ts'

/** These tabs report to the assistant themselves. */
const OWN_VOICE: readonly TabKey[] = ['Media', 'Video', '3D & Print']

/** Tells the assistant what the studio shows, and lets it open a tab. */
export function useAssistant(studio: StudioCore, isOpen: boolean): void {
  const { tab, work, facts: told } = useStore(studio)
  // Select only these values, so that typing doesn't re-render the panel. The text of the design is
  // read when the assistant needs it.
  const { isDesignOpen, dirty, view } = useStore(studio.design, (open) => ({
    isDesignOpen: open.document !== null,
    dirty: open.dirty,
    view: open.viewedVersion && open.section === 'Design' ? 'Historical design' : open.section,
    saved: open.saved,
    page: open.page,
    title: shownPage(open)?.title,
    object: primaryObject(open)?.id,
  }))
  const loading = isAnyBusy(work)
  const isInView = tab === 'Designs'
  const open = studio.design.getState()
  const about = told[tab]
  const facts: PanelFacts = {
    view: isInView && isDesignOpen ? view : tab,
    selected: { ...(isInView && describeSelected(open)), ...about },
    get draft() {
      const now = studio.design.getState()
      return isInView ? describeShown(now) : describeDraft(now, studio.getFacts(tab))
    },
    visualDraft: () =>
      isInView && !studio.isBusy() ? describeUnsaved(studio.design.getState()) : null,
    dirty: isInView ? dirty : tab === 'Brand kits' && (work[tab]?.unsaved ?? false),
    loading,
    guidance: CREATIVES_PANEL_GUIDANCE,
  }
  usePanelAdapter(OWN_VOICE.includes(tab) ? {} : facts)
  useReloadOn(['creatives'], (isStillValid) => refreshOpenDesign(studio, isStillValid))
  useEffect(() => registerReload(() => refreshOpenDesign(studio, () => true)), [studio])
  const isRetained = isDesignOpen && !isInView
  const { id: design_id, revision } = open.saved ?? {}
  usePanelAdapter(
    isRetained
      ? { view: 'Retained design', selected: { design_id, revision }, dirty, loading }
      : {},
  )

  usePanelTabRequests('creatives', isOpen && !loading && !studio.isUnsaved(), (asked) => {
    const found = studio.tabs.find(({ key }) => isNamed(asked, key))
    if (found) studio.showTab(found.key)
  })
}

const isNamed = (asked: string, key: TabKey): boolean =>
  [key, CREATIVE_TABS[key]].some((name) => name.toLowerCase() === asked.toLowerCase())
