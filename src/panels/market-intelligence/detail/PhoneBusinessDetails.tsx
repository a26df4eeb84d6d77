/*
 * Lays out a business on phones as collapsible sections for the overview, people, research and,
 * for leads, saving to the Lead Tracker. A single `expandedSection` value decides which section is
 * open, so opening one closes the other. The lead and people sections share one save preview from
 * `businessActions`, which is loaded on demand when either needs it. A failed load is stored under
 * a separate key for each, so that each section can show its own error.
 */
import type { ReactNode } from 'react'
import { getTeamMembersWithContacts } from '../results/contacts.ts'
import { BusinessPeople } from './BusinessPeople.tsx'
import { BusinessResearchOptions } from './BusinessResearchOptions.tsx'
import { PhoneSection } from './PhoneSection.tsx'
import { SaveLeadSection, SavePeopleSection } from './PhoneSaveSections.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { BusinessActions } from './useBusinessActions.ts'
import { useExpandedPhoneSection, type PhoneSectionName } from './useExpandedPhoneSection.ts'

interface PhoneBusinessProps {
  businessActions: BusinessActions
  /**
   * Adds the Lead Tracker section, and is passed on to the people section and its save options.
   */
  isForLeads: boolean
  /**
   * Combined with the expanded section to tell the people list whether it can be seen. An open
   * people section inside a collapsed business counts as not visible.
   */
  isBusinessExpanded: boolean
  overview: ReactNode
  /**
   * If this is empty, the research section leaves out the heading for saved findings as well.
   */
  findings: ReactNode
  onStartDeepResearch: () => void
}

/**
 * Details of a business on phones: the same content as on wide screens, in sections of which one is
 * expanded at a time.
 */
export function PhoneBusinessDetails({
  businessActions,
  isForLeads,
  isBusinessExpanded,
  overview,
  findings,
  onStartDeepResearch,
}: PhoneBusinessProps) {
  const { business, runner, savePreview, loadSavePreview, hasLoadError } = businessActions
  const { expandedSection, setExpandedSection, isPeopleSavePreviewOpen, setPeopleSavePreviewOpen } =
    useExpandedPhoneSection(businessActions)
  // The id on the business answers this before any save preview has been loaded. The lead in the
  // preview covers the case where the business itself has no id.
  const hasLead = Boolean(business.saved_lead_id || savePreview?.lead)
  // Expands the section, or collapses it if it is the open one. With 'people' open, toggling
  // 'lead' stores 'lead', which also closes 'people'; toggling 'lead' again stores null, so
  // nothing is open.
  const toggleSection = (name: PhoneSectionName) => {
    const isExpanding = expandedSection !== name
    setExpandedSection(isExpanding ? name : null)
    // While another action is running, the section shows a button for this instead.
    const canLoadSavePreview = !savePreview && !runner.busy
    // Collapsing never loads anything, and a preview that is already there is reused. The error
    // key is the one that `SaveLeadSection` checks to offer a retry.
    if (isExpanding && name === 'lead' && canLoadSavePreview)
      void loadSavePreview({ errorKey: 'lead-load-error' })
  }
  // Sets both states because the preview is rendered inside the people section: without expanding
  // that section, the opened preview would stay out of sight.
  const showPeopleSavePreview = () => {
    setExpandedSection('people')
    setPeopleSavePreviewOpen(true)
    // After a failure, the section would show the old error instead of the options.
    if (!savePreview || hasLoadError('contacts-load-error'))
      void loadSavePreview({ errorKey: 'contacts-load-error' })
  }
  // A plain function, not a component. A component defined inside this one would be a new type on
  // each render, so React would remount the sections and lose their state.
  const renderSection = (name: PhoneSectionName, title: string, content: ReactNode) => (
    <PhoneSection
      name={name}
      title={title}
      open={expandedSection === name}
      onToggle={() => toggleSection(name)}
    >
      {content}
    </PhoneSection>
  )
  // The research message appears at the top only while the research section isn't the open one, so
  // the result of an action can still be seen after the user has switched sections.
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
        <PeopleSectionContent
          businessActions={businessActions}
          isForLeads={isForLeads}
          isVisible={isBusinessExpanded && expandedSection === 'people'}
          isSavePreviewOpen={isPeopleSavePreviewOpen}
          onOpenSavePreview={showPeopleSavePreview}
          onCloseSavePreview={() => setPeopleSavePreviewOpen(false)}
        />,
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

interface PeopleSectionProps extends Pick<PhoneBusinessProps, 'businessActions' | 'isForLeads'> {
  isVisible: boolean
  /**
   * Hides the people and mounts the save options in their place. Closing it unmounts the options
   * again.
   */
  isSavePreviewOpen: boolean
  onOpenSavePreview: () => void
  onCloseSavePreview: () => void
}

/** Shows the people of the business, or the options for saving them as contacts. */
const PeopleSectionContent = ({
  businessActions,
  isForLeads,
  isVisible,
  isSavePreviewOpen,
  onOpenSavePreview,
  onCloseSavePreview,
}: PeopleSectionProps) => (
  <>
    {/* While the save preview is open, hide the people instead of unmounting them, so that they stay
        selected. */}
    <div hidden={isSavePreviewOpen}>
      <BusinessPeople
        businessActions={businessActions}
        isForLeads={isForLeads}
        isVisible={isVisible}
        onOpenSavePreview={onOpenSavePreview}
      />
    </div>
    {isSavePreviewOpen && (
      <SavePeopleSection
        businessActions={businessActions}
        isForLeads={isForLeads}
        onBack={onCloseSavePreview}
      />
    )}
  </>
)
