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
  type BusinessState,
} from './useBusinessActions.ts'
import { useExpandedSections, type ExpandedSections } from './useExpandedSections.ts'
import { WideBusinessDetails } from './WideBusinessDetails.tsx'

interface SavedBusinessProps {
  entry: Entry
  isPhone: boolean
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
  /**
   * Number that changes each time the user opens this business from a notice. 0 if that hasn't
   * happened yet.
   */
  const openRequest = useSearchTabState(({ openTarget }) =>
    openTarget?.resultId && business.id === openTarget.resultId ? openTarget.token : 0,
  )
  const state = useBusinessActions({ business, reload, isPhone })
  const sections = useExpandedSections(openRequest, hasContactLookupStatus(state.runner))
  const hasMessage = Boolean(state.runner.messages['general'] || state.runner.messages['research'])
  const hasOtherContent =
    sections.isOptionsOpen ||
    sections.isPeopleOpen ||
    state.saveOptions.review !== null ||
    hasMessage
  // On wide screens, messages, research options, people and save options are displayed below the row,
  // too. They stay visible when the user collapses the business.
  const areDetailsVisible = isOpen || (!isPhone && hasOtherContent)
  const haveDetailsBeenVisible = useHasEverBeenTrue(areDetailsVisible)
  const overview = <BusinessOverview business={business} isPhone={isPhone} />
  const findings = dive && (
    <DeepDiveSummary
      dive={dive}
      onOpen={() => market.changeCurrentSearchTab({ showsDives: true })}
    />
  )
  const startDeepDive = () => business.id && onStartDeepResearch(business.id, key)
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
      actions={!isPhone && business.id && <BusinessActions state={state} sections={sections} />}
      isExpandable
      expanded={isOpen}
      onOpen={() => {
        sections.requestOverview()
        market.toggleExpanded(key)
      }}
      isCollapsed={!areDetailsVisible}
      below={
        haveDetailsBeenVisible &&
        (isPhone && business.id ? (
          <PhoneBusinessDetails
            state={state}
            isForLeads={isForLeads}
            isOpen={isOpen}
            openRequest={openRequest}
            overview={overview}
            findings={findings}
            onStartDeepResearch={startDeepDive}
          />
        ) : (
          <WideBusinessDetails
            state={state}
            sections={sections}
            isForLeads={isForLeads}
            isOpen={isOpen}
            overview={overview}
            findings={findings}
            onStartDeepResearch={startDeepDive}
          />
        ))
      }
    />
  )
})

function BusinessActions({
  state,
  sections,
}: {
  state: BusinessState
  sections: ExpandedSections
}) {
  const isLoading = state.runner.doing === 'review'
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
        busy={isLoading}
        disabled={state.runner.busy}
        onClick={() =>
          void state.saveOptions.loadReview('general').then((hasLoaded) => {
            if (hasLoaded) sections.closeOptions()
          })
        }
      >
        {isLoading ? 'Opening save options…' : 'Save / review updates'}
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
