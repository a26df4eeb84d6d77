import { memo } from 'react'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { Badge, Button, Row } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { DeepDiveSummary } from '../deep-dives/DeepDiveSummary.tsx'
import type { BusinessEntry } from '../businesses.ts'
import type { DeepDive } from '../records.ts'
import { BusinessOverview } from '../results/BusinessOverview.tsx'
import {
  BusinessDataIcons,
  BusinessCheckbox,
  getBusinessRowContent,
} from '../results/businessRowParts.tsx'
import { useMarket } from '../useMarket.ts'
import { PhoneBusinessDetails } from './PhoneBusinessDetails.tsx'
import { useBusinessActions, type BusinessActions } from './useBusinessActions.ts'
import { useExpandedSections, type ExpandedSections } from './useExpandedSections.ts'
import { WideBusinessDetails } from './WideBusinessDetails.tsx'

interface SavedBusinessProps {
  entry: BusinessEntry
  isPhone: boolean
  /** False for competitors, which can't be saved as leads. */
  isForLeads: boolean
  /**
   * Whether businesses can be selected. This requires that the research of the list has finished.
   */
  isSelectable: boolean
  deepDive: DeepDive | undefined
  reload: () => Promise<boolean>
  onStartDeepResearch: (id: number, key: string) => void
}

/** Row for a business in a saved list. It expands to show details, people and research options. */
export const SavedBusiness = memo(function SavedBusiness(props: SavedBusinessProps) {
  const { entry, isPhone, isForLeads, isSelectable, deepDive, reload, onStartDeepResearch } = props
  const { key, business } = entry
  const businessActions = useBusinessActions({ business, reload, isPhone })
  const sections = useExpandedSections(key, businessActions)
  // On wide screens, the other details stay visible when the user collapses the business.
  const areDetailsVisible = sections.isBusinessExpanded || (!isPhone && sections.hasOtherDetails)
  const haveDetailsBeenVisible = useHasEverBeenTrue(areDetailsVisible)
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
        <BusinessDataIcons business={business} hasDeepDive={deepDive !== undefined}>
          <SavedBusinessBadges business={business} />
        </BusinessDataIcons>
      }
      actions={
        !isPhone &&
        isSaved && <BusinessRowButtons businessActions={businessActions} sections={sections} />
      }
      isExpandable
      // `expanded` is only about the business's own details. `isCollapsed` hides everything below
      // the row.
      expanded={sections.isBusinessExpanded}
      onOpen={sections.toggleBusiness}
      isCollapsed={!areDetailsVisible}
      below={
        haveDetailsBeenVisible && (
          <BusinessDetails
            businessActions={businessActions}
            sections={sections}
            isForLeads={isForLeads}
            deepDive={deepDive}
            onStartDeepResearch={() => business.id && onStartDeepResearch(business.id, key)}
          />
        )
      }
    />
  )
})

interface BusinessDetailsProps {
  businessActions: BusinessActions
  sections: ExpandedSections
  isForLeads: boolean
  deepDive: DeepDive | undefined
  onStartDeepResearch: () => void
}

function BusinessDetails({
  businessActions,
  sections,
  isForLeads,
  deepDive,
  onStartDeepResearch,
}: BusinessDetailsProps) {
  const { business, isPhone } = businessActions
  const market = useMarket()
  const sharedProps = {
    businessActions,
    isForLeads,
    overview: <BusinessOverview business={business} isPhone={isPhone} />,
    findings: deepDive && (
      <DeepDiveSummary
        deepDive={deepDive}
        onOpen={() => market.changeCurrentSearchTab({ showsDeepDives: true })}
      />
    ),
    onStartDeepResearch,
  }
  // A business that isn't saved yet only has an overview, so it doesn't need the phone's sections.
  const hasPhoneSections = isPhone && business.id
  return hasPhoneSections ? (
    <PhoneBusinessDetails {...sharedProps} isBusinessExpanded={sections.isBusinessExpanded} />
  ) : (
    <WideBusinessDetails {...sharedProps} sections={sections} />
  )
}

function BusinessRowButtons({
  businessActions,
  sections,
}: {
  businessActions: BusinessActions
  sections: ExpandedSections
}) {
  const { runner, isSavePreviewLoading, loadSavePreview } = businessActions
  return (
    <>
      <Button
        tone="quiet"
        size="small"
        icon="search"
        aria-expanded={sections.areResearchOptionsOpen}
        onClick={sections.toggleResearchOptions}
      >
        Research options
      </Button>
      <Button
        tone="quiet"
        size="small"
        icon="save"
        busy={isSavePreviewLoading}
        disabled={runner.busy}
        onClick={() =>
          void loadSavePreview({ errorKey: 'save-preview-load-error' }).then((hasLoaded) => {
            if (hasLoaded) sections.closeResearchOptions()
          })
        }
      >
        {isSavePreviewLoading ? 'Opening save options…' : 'Save / review updates'}
      </Button>
    </>
  )
}

function SavedBusinessBadges({ business }: { business: BusinessEntry['business'] }) {
  const count = business.saved_contact_count ?? 0
  return (
    <>
      {business.saved_lead_id && <Badge tone="success">In Lead Tracker</Badge>}
      {count > 0 && <Badge tone="success">{formatCountWithNoun(count, 'saved contact')}</Badge>}
    </>
  )
}
