import { SelectAllBox } from '../../../kit/ui/index.ts'
import type { BusinessEntry } from '../businesses.ts'
import { getUniqueResearchQuestions } from '../deep-dives/deepDives.ts'
import { DeepDiveToolbar, getSelectableBusinessKeys } from '../deep-dives/DeepDiveToolbar.tsx'
import { ResearchQuestionChooser } from '../deep-dives/ResearchQuestionChooser.tsx'
import { ViewDeepDivesButton } from '../deep-dives/ViewDeepDivesButton.tsx'
import type { DeepDive } from '../records.ts'
import { useSearchTabState } from '../useMarket.ts'
import { BusinessResultsHeader } from './BusinessResultsHeader.tsx'
import { useBusinessSelection } from './useBusinessSelection.ts'

interface SavedListHeaderProps {
  entries: readonly BusinessEntry[]
  /** Deep dives into the businesses of this list. */
  deepDives: readonly DeepDive[]
  /** Deep dives for the selected company, also from other lists. */
  companyDeepDives: readonly DeepDive[]
  canStartDeepDives: boolean
  isPhone: boolean
}

/**
 * Header of a saved list. On phones, businesses are selected for deep dives in the header. While any
 * are selected, the toolbar for deep dives replaces it, to leave more space for the list.
 */
export function SavedListHeader(props: SavedListHeaderProps) {
  const { entries, deepDives, companyDeepDives, canStartDeepDives, isPhone } = props
  const selection = useBusinessSelection()
  const showsDeepDives = useSearchTabState((searchTab) => searchTab.showsDeepDives)
  const canSelectBusinesses = isPhone && canStartDeepDives

  if (canSelectBusinesses && selection.ids.length > 0)
    return <DeepDiveToolbar entries={entries} deepDives={deepDives} />
  return (
    <BusinessResultsHeader
      results={entries.map(({ business }) => business)}
      isSaved
      start={
        canSelectBusinesses && (
          <SelectAllBox selection={selection} ids={getSelectableBusinessKeys(entries)} />
        )
      }
    >
      {deepDives.length > 0 && !showsDeepDives && (
        <ViewDeepDivesButton count={deepDives.length} isPhone={isPhone} />
      )}
      <ResearchQuestionChooser earlierQuestions={getUniqueResearchQuestions(companyDeepDives)} />
    </BusinessResultsHeader>
  )
}
