import { usePanelAdapter } from '../../kit/context/index.ts'
import type { Market } from './createMarketController.ts'
import { getCurrentSearchTab } from './state.ts'

/**
 * Describes the panel to the assistant. The properties are getters, so that the assistant always
 * reads the current state.
 */
export function useSharePanelStateWithAssistant(market: Market, importStep: string) {
  const getState = () => market.store.getState()
  usePanelAdapter({
    get view() {
      const { view, savedResearchType, searchType } = getState()
      if (view === 'my-research') return `my-research:${savedResearchType}`
      if (view === 'import') return `import:${importStep}`
      return `${view}:${searchType}${getCurrentSearchTab(getState()).showsDeepDives ? ':deep_dive' : ''}`
    },
    get selected() {
      const { companyId, searchType, areaComparisonId, reports } = getState()
      const { listId, expandedKey, selectedKeys } = getCurrentSearchTab(getState())
      const isAreaSearch = searchType === 'residential'
      return {
        company_id: companyId,
        area_research_id: isAreaSearch ? areaComparisonId : null,
        job_id: isAreaSearch ? null : listId,
        expanded_result: expandedKey,
        report_id: reports.visibleReport?.report_id ?? null,
        selected_results: [...selectedKeys].join(', '),
      }
    },
    get filters() {
      const { query, sort } = getCurrentSearchTab(getState())
      return { mode: getState().searchType, query, sort }
    },
    guidance: GUIDANCE,
  })
}

const GUIDANCE =
  'Use existing Market Intelligence capabilities only. For nearby businesses, guide users to Search type → Find nearby businesses to choose an address, radius and categories; do not claim the existing text search enforces a radius. For panel-only configuration or paid actions, explain the current values and visible steps; do not claim to edit or start them from chat.'
