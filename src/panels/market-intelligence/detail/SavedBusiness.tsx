import { memo } from 'react'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { Badge, Button, Row } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { DeepDiveSummary } from '../deep-dives/DeepDiveSummary.tsx'
import type { DeepDive, Entry } from '../records.ts'
import { BusinessOverview } from '../results/BusinessOverview.tsx'
import {
  BusinessDataIcons,
  BusinessCheckbox,
  getBusinessRowContent,
} from '../results/ResultRow.tsx'
import { useMarketPanel, useSearchTabState } from '../useMarket.ts'
import { PhoneBusinessDetails } from './PhoneBusinessDetails.tsx'
import {
  hasContactLookupStatus,
  useBusinessActions,
  type BusinessActions,
} from './useBusinessActions.ts'
import {
  hasVisibleSections,
  useExpandedSections,
  type ExpandedSections,
} from './useExpandedSections.ts'
import { WideBusinessDetails } from './WideBusinessDetails.tsx'

interface SavedBusinessProps {
  entry: Entry
  isPhone: boolean
  /** False for competitors, which can't be saved as leads. */
  isForLeads: boolean
  /**
   * Whether businesses can be selected. This requires that the research of the list has finished.
   */
  isSelectable: boolean
  dive: DeepDive | undefined
  reload: () => Promise<boolean>
  onStartDeepResearch: (id: number, key: string) => void
}

/** Row for a business in a saved list. It expands to show details, people and research options. */
export const SavedBusiness = memo(function SavedBusiness(props: SavedBusinessProps) {
  const { entry, isPhone, isForLeads, isSelectable, dive, reload, onStartDeepResearch } = props
  const { key, business } = entry
  const market = useMarketPanel()
  const isOpen = useSearchTabState(({ openKey }) => openKey === key)
  // Changes each time the user opens this business from a notice. 0 if that hasn't happened yet.
  const openRequestId = useSearchTabState(({ openTarget }) =>
    openTarget?.resultId && business.id === openTarget.resultId ? openTarget.token : 0,
  )
  const businessActions = useBusinessActions({ business, reload, isPhone })
  const sections = useExpandedSections(
    openRequestId,
    hasContactLookupStatus(businessActions.runner),
  )
  const areDetailsVisible = isOpen || (!isPhone && hasVisibleSections(businessActions, sections))
  const haveDetailsBeenVisible = useHasEverBeenTrue(areDetailsVisible)

  // Search results have no id until the list in which they were saved has loaded. Until then, there
  // are no actions, and the details only contain the overview.
  const hasActions = Boolean(business.id)
  const detailProps = {
    businessActions,
    isForLeads,
    isOpen,
    overview: <BusinessOverview business={business} isPhone={isPhone} />,
    findings: dive && (
      <DeepDiveSummary
        dive={dive}
        onOpen={() => market.changeCurrentSearchTab({ showsDives: true })}
      />
    ),
    onStartDeepResearch: () => business.id && onStartDeepResearch(business.id, key),
  }
  const details =
    isPhone && hasActions ? (
      <PhoneBusinessDetails {...detailProps} openRequestId={openRequestId} />
    ) : (
      <WideBusinessDetails {...detailProps} sections={sections} />
    )

  return (
    <Row
      data-mi-result-id={business.id}
      tabIndex={-1}
      {...(isSelectable && { startContent: <BusinessCheckbox entry={entry} /> })}
      {...getBusinessRowContent(business)}
      endContent={
        <BusinessDataIcons business={business} hasDive={dive !== undefined}>
          <SavedBusinessBadges business={business} />
        </BusinessDataIcons>
      }
      actions={
        !isPhone &&
        hasActions && <BusinessRowButtons businessActions={businessActions} sections={sections} />
      }
      isExpandable
      expanded={isOpen}
      onOpen={() => {
        sections.scrollToOverviewOnOpen()
        market.toggleExpanded(key)
      }}
      isCollapsed={!areDetailsVisible}
      below={haveDetailsBeenVisible && details}
    />
  )
})

function BusinessRowButtons({
  businessActions,
  sections,
}: {
  businessActions: BusinessActions
  sections: ExpandedSections
}) {
  const { runner, saveOptions } = businessActions
  return (
    <>
      <Button
        tone="quiet"
        size="small"
        icon="search"
        aria-expanded={sections.isOptionsOpen}
        onClick={sections.toggleOptions}
      >
        Research options
      </Button>
      <Button
        tone="quiet"
        size="small"
        icon="save"
        busy={saveOptions.isReviewLoading}
        disabled={runner.busy}
        onClick={() =>
          void saveOptions.loadReview('general').then((hasLoaded) => {
            if (hasLoaded) sections.closeOptions()
          })
        }
      >
        {saveOptions.isReviewLoading ? 'Opening save options…' : 'Save / review updates'}
      </Button>
    </>
  )
}

function SavedBusinessBadges({ business }: { business: Entry['business'] }) {
  const count = business.saved_contact_count ?? 0
  return (
    <>
      {business.saved_lead_id && <Badge tone="success">In Lead Tracker</Badge>}
      {count > 0 && <Badge tone="success">{formatCountWithNoun(count, 'saved contact')}</Badge>}
    </>
  )
}
