import { ChevronRight } from 'lucide-react'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import { expandAncestorsAndScroll, Button, Skeleton } from '../../../kit/ui/index.ts'
import { groupBusinessContacts } from '../results/contacts.ts'
import { scrollIntoViewWhileAnimating } from './scrollIntoViewWhileAnimating.ts'
import { BusinessPeople } from './BusinessPeople.tsx'
import { BusinessResearchOptions } from './BusinessResearchOptions.tsx'
import { SaveContactsList, SaveLeadOptions } from './SaveOptions.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import { hasContactLookupStatus, type BusinessState } from './useBusinessActions.ts'

type SectionName = 'overview' | 'people' | 'research' | 'lead'

interface PhoneBusinessProps {
  state: BusinessState
  isForLeads: boolean
  isOpen: boolean
  /**
   * Number that changes each time the user opens this business from a notice about its people. The
   * "People" section then expands.
   */
  openRequest: number
  overview: ReactNode
  findings: ReactNode
  onStartDeepResearch: () => void
}

/**
 * Details of a business on phones: the same content as on wide screens, in sections of which one is
 * expanded at a time.
 */
export function PhoneBusinessDetails(props: PhoneBusinessProps) {
  const { state, isForLeads, isOpen, openRequest, overview, findings, onStartDeepResearch } = props
  const { business, runner, saveOptions } = state
  const { busy, messages } = runner
  const { review, loadReview } = saveOptions
  const [expandedSection, setExpandedSection] = useState<SectionName | null>(
    openRequest || hasContactLookupStatus(runner) ? 'people' : 'overview',
  )
  const [areSaveOptionsOpen, setSaveOptionsOpen] = useState(false)
  const [handledRequest, setHandledRequest] = useState(openRequest)
  if (openRequest !== handledRequest) {
    setHandledRequest(openRequest)
    setExpandedSection('people')
    setSaveOptionsOpen(false)
  }
  const hasLead = Boolean(business.saved_lead_id || review?.lead)
  const toggleSection = (name: SectionName) => {
    const isExpanding = expandedSection !== name
    setExpandedSection(isExpanding ? name : null)
    const needsLeadOptions = name === 'lead' && !review && !busy
    if (isExpanding && needsLeadOptions) void loadReview('lead-load')
  }
  const showPeopleSaveOptions = () => {
    setExpandedSection('people')
    setSaveOptionsOpen(true)
    if (!review || messages['contacts-load']) void loadReview('contacts-load')
  }
  const renderSection = (name: SectionName, title: string, content: ReactNode) => (
    <CollapsibleSection
      name={name}
      title={title}
      open={expandedSection === name}
      onToggle={() => toggleSection(name)}
    >
      {content}
    </CollapsibleSection>
  )
  return (
    <div className="qv-market-phone-business">
      <small>Saved in this research list{hasLead && ' · In Lead Tracker'}</small>
      {expandedSection !== 'research' && (
        <ActionResultMessage runner={runner} messageKey="research" />
      )}
      {renderSection('overview', 'Business overview', overview)}
      {renderSection(
        'people',
        `People · ${groupBusinessContacts(business, false).people.length}`,
        <>
          {/* While the save options are open, hide the people instead of unmounting them, so that
              they stay selected. */}
          <div hidden={areSaveOptionsOpen}>
            <BusinessPeople
              state={state}
              isForLeads={isForLeads}
              isVisible={isOpen && expandedSection === 'people'}
              onSave={showPeopleSaveOptions}
            />
          </div>
          {areSaveOptionsOpen && (
            <SavePeopleSection
              state={state}
              isForLeads={isForLeads}
              onBack={() => setSaveOptionsOpen(false)}
            />
          )}
        </>,
      )}
      {renderSection(
        'research',
        'Research',
        <>
          {findings && (
            <>
              <h4>Saved research findings</h4>
              {findings}
            </>
          )}
          <h4>Expand or refresh research</h4>
          <BusinessResearchOptions state={state} onStartDeepResearch={onStartDeepResearch} />
        </>,
      )}
      {isForLeads &&
        renderSection(
          'lead',
          hasLead ? 'Lead Tracker · review updates' : 'Save to Lead Tracker',
          <SaveLeadSection state={state} />,
        )}
    </div>
  )
}

interface PhoneSectionProps {
  name: SectionName
  title: string
  open: boolean
  onToggle: () => void
  children: ReactNode
}

function CollapsibleSection({ name, title, open, onToggle, children }: PhoneSectionProps) {
  const hasBeenOpen = useHasEverBeenTrue(open)
  const heading = useRef<HTMLElement>(null)
  const isFirstEffect = useRef(true)
  // When this section expands, another one above it may collapse, which moves this one out of view.
  // So scroll to it.
  useEffect(() => {
    const hasJustMounted = isFirstEffect.current
    isFirstEffect.current = false
    if (!open || hasJustMounted) return undefined
    const sections = heading.current?.parentElement?.parentElement?.children ?? []
    return scrollIntoViewWhileAnimating(heading.current, [...sections])
  }, [open])
  return (
    <ControlledDetails
      className="qv-section qv-section-folds qv-shape-container"
      data-mi-section={name}
      open={open}
    >
      <summary
        ref={heading}
        className="qv-section-title"
        onClick={(event) => {
          event.preventDefault()
          onToggle()
        }}
      >
        <span>{title}</span>
        <ChevronRight size={16} strokeWidth={1.8} aria-hidden="true" />
      </summary>
      <div className="qv-section-body">{hasBeenOpen && children}</div>
    </ControlledDetails>
  )
}

interface SavePeopleProps {
  state: BusinessState
  isForLeads: boolean
  onBack: () => void
}

function SavePeopleSection({ state, isForLeads, onBack }: SavePeopleProps) {
  const { runner, saveOptions } = state
  const { doing, messages } = runner
  const { review, loadReview } = saveOptions
  const isLoading = doing === 'review'
  return (
    <section className="qv-market-review">
      <div ref={expandAncestorsAndScroll}>
        <Button tone="quiet" size="small" icon="back" onClick={onBack}>
          Back to people
        </Button>
      </div>
      <h4>{isForLeads ? 'Contacts & leads' : 'Save to Contacts'}</h4>
      <p>Review what to add or update. Existing contact fields change only when selected.</p>
      {isLoading && <Skeleton label="Loading contact save options…" />}
      <ActionResultMessage
        runner={runner}
        messageKey="contacts-load"
        onRetry={() => void loadReview('contacts-load')}
      />
      {review && !isLoading && !messages['contacts-load'] && (
        <>
          {review.contacts.length === 0 && (
            <p>
              No contacts are ready to save. Return to People to find or review contact details.
            </p>
          )}
          <SaveContactsList state={state} review={review} isForLeads={isForLeads} />
        </>
      )}
    </section>
  )
}

function SaveLeadSection({ state }: { state: BusinessState }) {
  const { runner, saveOptions } = state
  const { doing, busy, messages } = runner
  const { review, loadReview } = saveOptions
  const loadLeadOptions = () => void loadReview('lead-load')
  if (doing === 'review') return <Skeleton label="Loading Lead Tracker options…" />
  if (messages['lead-load'])
    return <ActionResultMessage runner={runner} messageKey="lead-load" onRetry={loadLeadOptions} />
  if (!review)
    return (
      <Button size="small" disabled={busy} onClick={loadLeadOptions}>
        {busy ? 'Wait for the current action…' : 'Load Lead Tracker options'}
      </Button>
    )
  if (review.lead_unavailable)
    return (
      <p>
        This linked lead is unavailable. Review it in Lead Tracker; Contact saving is available
        under People.
      </p>
    )
  if (!review.lead_allowed) return <p>Lead Tracker is not available for this account.</p>
  return <SaveLeadOptions state={state} review={review} />
}
