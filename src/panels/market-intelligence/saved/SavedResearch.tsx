import { PanelTabs } from '../../../kit/ui/index.ts'
import { SavedAreas } from '../areas/SavedAreas.tsx'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import { SavedLists } from './SavedLists.tsx'
import { SavedPlans } from './SavedPlans.tsx'
import { SavedReports } from './SavedReports.tsx'

const KINDS = [
  { value: 'leads', label: 'Leads' },
  { value: 'competitors', label: 'Competitors' },
  { value: 'reports', label: 'Market Reports' },
  { value: 'plans', label: 'Business Plans' },
  { value: 'areas', label: 'Residential areas' },
] as const

interface SavedResearchProps {
  onAsk: (text: string) => void
  /** Opens the conversation that a plan came from. */
  onThread: (id: number) => void
}

/** Saved research of all kinds, or of a single kind if it was opened from one of the areas. */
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
          onChange={market.showSaved}
          options={KINDS}
        />
      )}
      {(view === 'leads' || view === 'competitors') && (
        <SavedLists key={view} kind={view} onAsk={onAsk} />
      )}
      {view === 'reports' && <SavedReports />}
      {view === 'plans' && <SavedPlans onThread={onThread} />}
      {view === 'areas' && <SavedAreas />}
    </>
  )
}
