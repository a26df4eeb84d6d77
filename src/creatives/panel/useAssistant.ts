import { useStore } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import {
  useNews,
  usePanelAdapter,
  usePanelTabRequests,
  type PanelFacts,
} from '../../kit/context/index.ts'
import { refreshOpenDesign } from '../designs/openings/openings.ts'
import { isAnyBusy, type StudioCore } from './createStudio.ts'
import { CREATIVE_TABS, type TabKey } from './tabs.ts'

/** These tabs tell about themselves. */
const OWN_VOICE: readonly TabKey[] = ['Media', 'Video', '3D & Print']

/** What the assistant knows of the studio, and the tabs that it may open. */
export function useAssistant(studio: StudioCore, isOpen: boolean): void {
  const { tab, work } = useStore(studio)
  // What is typed into the design draws no panel.
  const { isDesignOpen, saved, section, page, dirty } = useStore(
    studio.design,
    useShallow(({ document, ...facts }) => ({ ...facts, isDesignOpen: document !== null })),
  )
  const loading = isAnyBusy(work)
  const isInView = tab === 'Designs'
  const selected = isDesignOpen
    ? { design_id: saved?.id, revision: saved?.revision, ...(isInView && { page }) }
    : {}
  const facts: PanelFacts = {
    view: isInView && isDesignOpen ? section : tab,
    selected: isInView ? selected : {},
    dirty: isInView && dirty,
    loading,
  }
  const speaks = !OWN_VOICE.includes(tab)
  usePanelAdapter(speaks ? facts : {})
  useNews(speaks ? ['creatives'] : [], (isStillValid) => refreshOpenDesign(studio, isStillValid))
  const isRetained = isDesignOpen && !isInView
  usePanelAdapter(isRetained ? { view: 'Retained design', selected, dirty, loading } : {})

  usePanelTabRequests('creatives', isOpen && !loading && !studio.isUnsaved(), (asked) => {
    const found = studio.tabs.find(({ key }) => isNamed(asked, key))
    if (found) studio.show(found.key)
  })
}

const isNamed = (asked: string, key: TabKey): boolean =>
  [key, CREATIVE_TABS[key]].some((name) => name.toLowerCase() === asked.toLowerCase())
