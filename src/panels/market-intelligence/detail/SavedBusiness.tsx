import { memo, useEffect, useRef, useState, type ReactNode } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Badge,
  expandAncestorsAndScroll,
  Button,
  IconButton,
  PlainList,
  Row,
} from '../../../kit/ui/index.ts'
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
import { scrollIntoViewWhileAnimating } from './scrollIntoViewWhileAnimating.ts'
import { BusinessPeople } from './BusinessPeople.tsx'
import { PhoneBusinessDetails } from './PhoneBusinessDetails.tsx'
import { BusinessResearchOptions } from './BusinessResearchOptions.tsx'
import { SaveContactOptions, SaveLeadOptions } from './SaveOptions.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import {
  hasContactLookupStatus,
  useBusinessActions,
  type BusinessState,
} from './useBusinessActions.ts'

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
  const parts = useExpandedSections(openRequest, hasContactLookupStatus(state))
  const hasMessage = Boolean(state.messages['general'] || state.messages['research'])
  const isShown = isPhone
    ? isOpen
    : isOpen || parts.options || parts.people || state.review !== null || hasMessage
  const [wasShown, setWasShown] = useState(isShown)
  if (isShown && !wasShown) setWasShown(true)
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
      actions={!isPhone && business.id && <BusinessActions state={state} parts={parts} />}
      isExpandable
      expanded={isOpen}
      onOpen={() => {
        parts.requestOverview()
        market.toggleExpanded(key)
      }}
      isCollapsed={!isShown}
      below={
        wasShown &&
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
          <>
            <ActionResultMessage state={state} messageKey="general" mayBeOutOfView />
            {!parts.options && <ActionResultMessage state={state} messageKey="research" />}
            {state.review && <BusinessUpdateReviewSection state={state} isForLeads={isForLeads} />}
            <CollapsibleBusinessSection open={parts.options}>
              <BusinessResearchOptions
                state={state}
                onStartDeepResearch={startDeepDive}
                onShowPeople={parts.togglePeople}
              />
            </CollapsibleBusinessSection>
            <CollapsibleBusinessSection open={parts.people}>
              <BusinessPeople
                state={state}
                isForLeads={isForLeads}
                isVisible={parts.people}
                onSave={() => void state.loadSaveReview('general')}
              />
            </CollapsibleBusinessSection>
            <CollapsibleBusinessSection open={isOpen} scrollsIntoView={parts.isOverviewRequested}>
              {overview}
              {findings}
            </CollapsibleBusinessSection>
          </>
        ))
      }
    />
  )
})

type Parts = ReturnType<typeof useExpandedSections>

/**
 * Stores which parts of a business's details are expanded. The list of its people is expanded
 * initially if the user has opened a notice about them, or if their contact details are being
 * looked up.
 */
function useExpandedSections(openRequestId: number, isInitiallyExpanded: boolean) {
  const [options, setOptions] = useState(openRequestId > 0 || isInitiallyExpanded)
  const [people, setPeople] = useState(openRequestId > 0 || isInitiallyExpanded)
  const [isOverviewRequested, setOverviewRequested] = useState(false)
  const [handledRequest, setHandledRequest] = useState(openRequestId)
  if (openRequestId !== handledRequest) {
    setHandledRequest(openRequestId)
    setOverviewRequested(false)
    if (openRequestId) {
      setOptions(true)
      setPeople(true)
    }
  }
  return {
    options,
    people,
    isOverviewRequested,
    requestOverview: () => setOverviewRequested(true),
    toggleOptions: () => {
      setOptions(!options)
      if (options) setPeople(false)
    },
    closeOptions: () => setOptions(false),
    togglePeople: () => setPeople(!people),
  }
}

interface PartProps {
  open: boolean
  /**
   * Whether to scroll this part into view when it expands. Needed if the part is displayed below
   * others.
   */
  scrollsIntoView?: boolean
  children: ReactNode
}

/**
 * Collapsible part of a business's details. Its children are mounted when it's first expanded, and
 * then stay mounted.
 */
function CollapsibleBusinessSection({ open, scrollsIntoView = false, children }: PartProps) {
  const [wasOpen, setWasOpen] = useState(open)
  if (open && !wasOpen) setWasOpen(true)
  const start = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    const part = start.current?.parentElement
    return open && scrollsIntoView && part
      ? scrollIntoViewWhileAnimating(start.current, [part])
      : undefined
  }, [open, scrollsIntoView])
  return (
    <AnimatedCollapse open={open} keepMounted className="qv-market-part">
      <span ref={start} className="qv-market-part-start" />
      {wasOpen && children}
    </AnimatedCollapse>
  )
}

function BusinessActions({ state, parts }: { state: BusinessState; parts: Parts }) {
  const isLoading = state.doing === 'review'
  return (
    <>
      <Button
        tone="quiet"
        size="small"
        icon="search"
        aria-expanded={parts.options}
        onClick={parts.toggleOptions}
      >
        Research options
      </Button>
      <Button
        tone="quiet"
        size="small"
        icon="save"
        busy={isLoading}
        disabled={state.busy}
        onClick={() =>
          void state.loadSaveReview('general').then((hasLoaded) => {
            if (hasLoaded) parts.closeOptions()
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

interface SaveReviewPartProps {
  state: BusinessState
  isForLeads: boolean
}

function BusinessUpdateReviewSection({ state, isForLeads }: SaveReviewPartProps) {
  const { review, reviewRequestCount } = state
  if (!review) return null
  const { contacts } = review
  return (
    <section className="qv-market-review" aria-label="Save / review updates">
      {/* The button that opens this section may be far below it. Each click changes the key, which
          remounts the header and scrolls it into view again. */}
      <header key={reviewRequestCount} ref={expandAncestorsAndScroll} data-qv-panel-controls="">
        <h4>Save / review updates</h4>
        <IconButton
          icon="close"
          label="Close update review"
          title="Close"
          data-qv-panel-control="close"
          data-qv-shape-preserve=""
          onClick={state.dropReview}
        />
      </header>
      <p>Choose what to save. Existing fields change only when you select them here.</p>
      {isForLeads && review.lead_allowed && <SaveLeadOptions state={state} review={review} />}
      {review.lead_unavailable && (
        <p>
          This linked lead is unavailable. Review it in Lead Tracker; Contacts remain available
          below.
        </p>
      )}
      <h5>Contacts · {formatCountWithNoun(contacts.length, 'person', 'people')} found</h5>
      {contacts.length === 0 && <p>Use Find contact details to discover people first.</p>}
      <PlainList>
        {contacts.map((contact) => (
          <SaveContactOptions
            key={contact.key}
            state={state}
            review={review}
            contact={contact}
            isForLeads={isForLeads}
          />
        ))}
      </PlainList>
    </section>
  )
}
