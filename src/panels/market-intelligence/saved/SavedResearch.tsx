import { PanelTabs } from '../../../kit/ui/index.ts'
import { SavedAreaComparisons } from '../areas/SavedAreaComparisons.tsx'
import { useMarketState, useMarket } from '../useMarket.ts'
import { SavedBusinessLists } from './SavedBusinessLists.tsx'
import { SavedMarketPlans } from './SavedMarketPlans.tsx'
import { SavedMarketReports } from './SavedMarketReports.tsx'

const TYPES = [
  { value: 'leads', label: 'Leads' },
  { value: 'competitors', label: 'Competitors' },
  { value: 'reports', label: 'Market Reports' },
  { value: 'plans', label: 'Business Plans' },
  { value: 'areas', label: 'Residential areas' },
] as const

interface SavedResearchProps {
  onAsk: (text: string) => void
  /** Opens the conversation in which a plan was written. */
  onOpenThread: (id: number) => void
}

/**
 * Shows saved market research, with a tab for each type. If the user has opened it from the search
 * for leads, for example, only shows the type that matches.
 */
export function SavedResearch({ onAsk, onOpenThread }: SavedResearchProps) {
  const market = useMarket()
  const type = useMarketState((state) => state.savedResearchType)
  const isOpenedFromTab = useMarketState((state) => state.savedResearchTab !== null)
  return (
    <>
      {!isOpenedFromTab && (
        <PanelTabs
          label="Saved research type"
          value={type}
          onChange={market.switchSavedResearchType}
          options={TYPES}
        />
      )}
      {(type === 'leads' || type === 'competitors') && (
        <SavedBusinessLists key={type} type={type} onAsk={onAsk} />
      )}
      {type === 'reports' && <SavedMarketReports />}
      {type === 'plans' && <SavedMarketPlans onOpenThread={onOpenThread} />}
      {type === 'areas' && <SavedAreaComparisons />}
    </>
  )
}
