import { useEffect, useRef, useState } from 'react'
import { useConfirmLeave } from '../../kit/context/index.ts'
import type { MarketLaunch, PanelProps } from '../../kit/panels/index.ts'
import { HelpTrigger, PanelFrame, PanelTabs, ToolHint, useIsPhone } from '../../kit/ui/index.ts'
import { AreaSearchOrComparison } from './areas/AreaSearchOrComparison.tsx'
import { createMarketController, type Market } from './createMarketController.ts'
import { CompanyChooser } from './CompanyChooser.tsx'
import { MarketHeading } from './MarketHeading.tsx'
import { BusinessCsvImport } from './import/BusinessCsvImport.tsx'
import { useBusinessCsvImport } from './import/useBusinessCsvImport.ts'
import { HINT } from './intro.ts'
import { NoticeToasts } from './NoticeToasts.tsx'
import { NearbyBusinessSearch } from './nearby/NearbyBusinessSearch.tsx'
import { MarketReportTab } from './reports/MarketReportTab.tsx'
import { ListResearchProgressPoller } from './runs/ListResearchProgressPoller.tsx'
import { ResearchNotificationSettings } from './runs/ResearchNotificationSettings.tsx'
import { ResearchRunNotices } from './runs/ResearchRunNotices.tsx'
import { ResearchRunsPoller } from './runs/ResearchRunsPoller.tsx'
import { SavedResearch } from './saved/SavedResearch.tsx'
import { BusinessSearch } from './search/BusinessSearch.tsx'
import { getSearchMode, getSelectedTab } from './state.ts'
import { MarketContext, useMarket, useMarketState } from './useMarket.ts'
import { useScrollKey } from './useScrollKey.ts'
import { useSharePanelStateWithAssistant } from './useSharePanelStateWithAssistant.ts'
import './market.css'

interface MarketPanelProps extends PanelProps {
  /**
   * What the panel shows when it opens, for example a saved list or a report. Null for the search.
   */
  initialLaunch: MarketLaunch | null
  onAsk: (text: string) => void
  onOpenThread: (id: number) => void
}

const TABS = [
  { value: 'find-leads', label: 'Find Leads' },
  { value: 'competitors', label: 'Competitors' },
  { value: 'market-report', label: 'Market Report' },
  { value: 'import', label: 'Import' },
  { value: 'my-research', label: 'All Saved Research' },
] as const

/** Panel for market research: finds leads and competitors, and creates reports about a location. */
export default function MarketIntelligencePanel(props: MarketPanelProps) {
  const confirmLeave = useConfirmLeave()
  const [market] = useState(() => createMarketController({ confirmLeave }))
  if (!props.isOpen) return null
  return (
    <MarketContext value={market}>
      <MarketPanelContent {...props} />
    </MarketContext>
  )
}

function MarketPanelContent(props: MarketPanelProps) {
  const { initialLaunch, onAsk, onOpenThread, ...frame } = props
  const market = useMarket()
  const isPhone = useIsPhone()
  const selectedTab = useMarketState(getSelectedTab)
  const importState = useBusinessCsvImport()
  const scrollKey = useScrollKey()
  useEffect(() => market.renewCloseSignal(), [market])
  useLoadCompaniesAndOpenLaunchTarget(market, initialLaunch)
  useSharePanelStateWithAssistant(market, importState.step)
  return (
    <PanelFrame
      {...frame}
      className="qv-mi-pilot qv-market"
      icon="search"
      title="Market Intelligence"
      closeLabel="Close Market Intelligence"
      scrollKey={scrollKey}
      actions={
        <>
          {!isPhone && <CompanyChooser />}
          <ResearchNotificationSettings />
          <HelpTrigger title="How does this work?">
            <ToolHint content={HINT} embedded />
          </HelpTrigger>
        </>
      }
      subheader={
        <>
          {isPhone && <CompanyChooser />}
          <PanelTabs
            label="Research area"
            value={selectedTab}
            onChange={market.switchTab}
            options={TABS}
          />
        </>
      }
      footer={<DataSourceNote />}
    >
      <ResearchRunsPoller />
      <ListResearchProgressPoller tabName="find-leads" />
      <ListResearchProgressPoller tabName="competitors" />
      <MarketHeading />
      <NoticeToasts />
      <ResearchRunNotices />
      <MarketTabContent onAsk={onAsk} onOpenThread={onOpenThread} importState={importState} />
    </PanelFrame>
  )
}

interface TabContentProps extends Pick<MarketPanelProps, 'onAsk' | 'onOpenThread'> {
  importState: ReturnType<typeof useBusinessCsvImport>
}

/** Shows the selected tab, or saved research that was opened from it. */
function MarketTabContent({ onAsk, onOpenThread, importState }: TabContentProps) {
  const view = useMarketState((state) => state.view)
  const searchType = useMarketState((state) => state.searchType)
  // "New search" increases this for the residential and the nearby search. As part of their keys, it
  // remounts them, which clears their input.
  const resetCount = useMarketState((state) => state.resetCount)
  switch (view) {
    case 'my-research':
      return <SavedResearch onAsk={onAsk} onOpenThread={onOpenThread} />
    case 'market-report':
      return <MarketReportTab />
    case 'import':
      return <BusinessCsvImport state={importState} />
    // The tabs "Find Leads" and "Competitors" show the selected type of search.
    default:
      if (searchType === 'residential')
        return <AreaSearchOrComparison key={resetCount} onAsk={onAsk} />
      if (searchType === 'nearby')
        return <NearbyBusinessSearch key={`${view} ${resetCount}`} mode={getSearchMode(view)} />
      return <BusinessSearch key={view} onAsk={onAsk} />
  }
}

function useLoadCompaniesAndOpenLaunchTarget(market: Market, launch: MarketLaunch | null) {
  useEffect(() => {
    void market.loadCompanies()
  }, [market])
  const handledLaunch = useRef<MarketLaunch | null>(null)
  useEffect(() => {
    if (!launch || handledLaunch.current === launch) return
    handledLaunch.current = launch
    void market.openLaunchTarget(launch)
  }, [market, launch])
}

function DataSourceNote() {
  const isAreaView = useMarketState(({ view, savedResearchType, searchType }) =>
    view === 'my-research'
      ? savedResearchType === 'areas'
      : view === 'find-leads' && searchType === 'residential',
  )
  return isAreaView
    ? 'Area estimates: U.S. Census Bureau. ZIP areas are not USPS delivery routes.'
    : 'Business data provided by Google. Contact data enriched from public sources.'
}
