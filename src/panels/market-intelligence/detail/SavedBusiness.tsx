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
  const isOpen = useSearchTabState(({ expandedKey }) => expandedKey === key)
  const openRequestId = useOpenRequestId(business.id)
  const businessActions = useBusinessActions({ business, reload, isPhone })
  const sections = useExpandedSections(
    openRequestId,
    hasContactLookupStatus(businessActions.runner),
  )
  // On wide screens, `isOpen` only controls the overview. The other sections can stay visible below a
  // collapsed business.
  const isAnySectionVisible = isOpen || (!isPhone && hasVisibleSections(businessActions, sections))
  const hasSectionBeenVisible = useHasEverBeenTrue(isAnySectionVisible)
  // Search results have no id until the list in which they were saved has loaded. Until then, there
  // are no actions for them.
  const isSaved = Boolean(business.id)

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
        isSaved && <BusinessRowButtons businessActions={businessActions} sections={sections} />
      }
      isExpandable
      expanded={isOpen}
      onOpen={() => {
        sections.scrollToOverviewOnOpen()
        market.toggleExpanded(key)
      }}
      isCollapsed={!isAnySectionVisible}
      below={
        hasSectionBeenVisible && (
          <BusinessDetails
            businessActions={businessActions}
            sections={sections}
            isForLeads={isForLeads}
            isOpen={isOpen}
            openRequestId={openRequestId}
            dive={dive}
            onStartDeepResearch={() => business.id && onStartDeepResearch(business.id, key)}
          />
        )
      }
    />
  )
})

/**
 * Returns a number that changes each time the user opens this business from a notice. It's 0 if that
 * hasn't happened yet, or if the user has then opened something else from a notice.
 */
const useOpenRequestId = (businessId: number | undefined) =>
  useSearchTabState(({ openTarget }) =>
    openTarget?.businessId && businessId === openTarget.businessId ? openTarget.openedAt : 0,
  )

interface BusinessDetailsProps {
  businessActions: BusinessActions
  sections: ExpandedSections
  isForLeads: boolean
  isOpen: boolean
  openRequestId: number
  dive: DeepDive | undefined
  onStartDeepResearch: () => void
}

function BusinessDetails({
  businessActions,
  sections,
  isForLeads,
  isOpen,
  openRequestId,
  dive,
  onStartDeepResearch,
}: BusinessDetailsProps) {
  const { business, isPhone } = businessActions
  const market = useMarketPanel()
  const sharedProps = {
    businessActions,
    isForLeads,
    overview: <BusinessOverview business={business} isPhone={isPhone} />,
    findings: dive && (
      <DeepDiveSummary
        dive={dive}
        onOpen={() => market.changeCurrentSearchTab({ showsDives: true })}
      />
    ),
    onStartDeepResearch,
  }
  // A business that isn't saved yet only has an overview, so it doesn't need the phone's sections.
  const hasPhoneSections = isPhone && business.id
  return hasPhoneSections ? (
    <PhoneBusinessDetails {...sharedProps} isOpen={isOpen} openRequestId={openRequestId} />
  ) : (
    <WideBusinessDetails {...sharedProps} isOverviewOpen={isOpen} sections={sections} />
  )
}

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
        onClick={sections.toggleResearchOptions}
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
          void saveOptions.openReview('save-options-load').then((hasLoaded) => {
            if (hasLoaded) sections.closeResearchOptions()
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
