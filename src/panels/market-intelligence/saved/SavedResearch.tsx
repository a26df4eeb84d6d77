import { PanelTabs } from '../../../kit/ui/index.ts'
import { SavedAreaResearchList } from '../areas/SavedAreaResearchList.tsx'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import { SavedBusinessLists } from './SavedBusinessLists.tsx'
import { SavedMarketPlans } from './SavedMarketPlans.tsx'
import { SavedMarketReports } from './SavedMarketReports.tsx'

const KINDS = [
  { value: 'leads', label: 'Leads' },
  { value: 'competitors', label: 'Competitors' },
  { value: 'reports', label: 'Market Reports' },
  { value: 'plans', label: 'Business Plans' },
  { value: 'areas', label: 'Residential areas' },
] as const

interface SavedResearchProps {
  onAsk: (text: string) => void
  /** Opens the conversation in which a plan was written. */
  onThread: (id: number) => void
}

/**
 * Shows saved market research, with a tab for each type. If the user has opened it from the search
 * for leads, for example, only shows the type that matches.
 */
export function SavedResearch({ onAsk, onThread }: SavedResearchProps) {
  const market = useMarketPanel()
  const view = useMarketState(({ savedView }) => savedView)
  const scope = useMarketState((state) => state.scope)
  return (
    <>
      {!scope && (
        <PanelTabs
          label="Saved research type"
          value={view}
          onChange={market.switchSavedView}
          options={KINDS}
        />
      )}
      {(view === 'leads' || view === 'competitors') && (
        <SavedBusinessLists key={view} kind={view} onAsk={onAsk} />
      )}
      {view === 'reports' && <SavedMarketReports />}
      {view === 'plans' && <SavedMarketPlans onThread={onThread} />}
      {view === 'areas' && <SavedAreaResearchList />}
    </>
  )
}
