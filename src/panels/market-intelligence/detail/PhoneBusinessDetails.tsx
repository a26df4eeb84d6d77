import { ChevronRight } from 'lucide-react'
import { useEffect, useRef, type ReactNode } from 'react'
import { useHasEverBeenTrue } from '../../../kit/data/index.ts'
import { ControlledDetails } from '../../../kit/motion/index.ts'
import { getTeamMembersWithContacts } from '../results/contacts.ts'
import { scrollIntoViewWhileAnimating } from './scrollIntoViewWhileAnimating.ts'
import { BusinessPeople } from './BusinessPeople.tsx'
import { BusinessResearchOptions } from './BusinessResearchOptions.tsx'
import { SaveLeadSection, SavePeopleSection } from './PhoneSaveSections.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import { hasContactLookupStatus, type BusinessActions } from './useBusinessActions.ts'
import { useExpandedPhoneSection, type PhoneSectionName } from './useExpandedPhoneSection.ts'

interface PhoneBusinessProps {
  businessActions: BusinessActions
  isForLeads: boolean
  isOpen: boolean
  /** Changes each time the user opens this business from a notice about its people. */
  openRequestId: number
  overview: ReactNode
  findings: ReactNode
  onStartDeepResearch: () => void
}

/**
 * Details of a business on phones: the same content as on wide screens, in sections of which one is
 * expanded at a time.
 */
export function PhoneBusinessDetails(props: PhoneBusinessProps) {
  const {
    businessActions,
    isForLeads,
    isOpen,
    openRequestId,
    overview,
    findings,
    onStartDeepResearch,
  } = props
  const { business, runner, saveOptions } = businessActions
  const { review, loadReview } = saveOptions
  const { expandedSection, setExpandedSection, areSaveOptionsOpen, setSaveOptionsOpen } =
    useExpandedPhoneSection(openRequestId, hasContactLookupStatus(runner))
  const hasLead = Boolean(business.saved_lead_id || review?.lead)
  const toggleSection = (name: PhoneSectionName) => {
    const isExpanding = expandedSection !== name
    setExpandedSection(isExpanding ? name : null)
    const needsLeadOptions = name === 'lead' && !review && !runner.busy
    if (isExpanding && needsLeadOptions) void loadReview('lead-load')
  }
  const showPeopleSaveOptions = () => {
    setExpandedSection('people')
    setSaveOptionsOpen(true)
    const hasFailed = Boolean(runner.messages['contacts-load'])
    if (!review || hasFailed) void loadReview('contacts-load')
  }
  const renderSection = (name: PhoneSectionName, title: string, content: ReactNode) => (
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
        `People · ${getTeamMembersWithContacts(business).length}`,
        <>
          {/* While the save options are open, hide the people instead of unmounting them, so that
              they stay selected. */}
          <div hidden={areSaveOptionsOpen}>
            <BusinessPeople
              businessActions={businessActions}
              isForLeads={isForLeads}
              isVisible={isOpen && expandedSection === 'people'}
              onSave={showPeopleSaveOptions}
            />
          </div>
          {areSaveOptionsOpen && (
            <SavePeopleSection
              businessActions={businessActions}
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
          <BusinessResearchOptions
            businessActions={businessActions}
            onStartDeepResearch={onStartDeepResearch}
          />
        </>,
      )}
      {isForLeads &&
        renderSection(
          'lead',
          hasLead ? 'Lead Tracker · review updates' : 'Save to Lead Tracker',
          <SaveLeadSection businessActions={businessActions} />,
        )}
    </div>
  )
}

interface PhoneSectionProps {
  name: PhoneSectionName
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
