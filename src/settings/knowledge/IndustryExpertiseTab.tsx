/*
 * Lays out the industry settings as a column of cards and passes each one its part of the state.
 * The tab holds no state itself: values come from settings, and changes go back through the
 * handlers in the props. Choosing an industry or specialty uses the handlers of industrySettings,
 * while the two free-text fields are bound directly to the form. The loaded suggestions supply the
 * topics, the tools and the help text for custom expertise.
 */
import { bindFields } from '../../kit/data/index.ts'
import { FieldGrid, Notice, NewTabLink, SelectField, TextAreaField } from '../../kit/ui/index.ts'
import type { AccountSettings } from '../account/accountSettings.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'
import type { SettingsFormActions } from '../account/useSettingsFormActions.ts'
import { shouldShowConfidentialMode, type ConfidentialStatus } from './confidentialMode.ts'
import { ConfidentialModeCard } from './ConfidentialModeCard.tsx'
import { INDUSTRIES } from './industries.ts'
import { MemoryGuideCard } from './MemoryGuideCard.tsx'
import { IndustryTopicsCard } from './IndustryTopicsCard.tsx'
import type { IndustrySettings } from './useIndustrySettings.ts'
import type { TopicSelection } from './useTopicSelection.ts'

interface IndustryExpertiseTabProps {
  /**
   * The selected values shown by the fields and both topic cards. An empty display_name becomes
   * 'this account' in the confirmation dialog of Confidential Mode.
   */
  settings: AccountSettings
  formActions: SettingsFormActions
  industrySettings: IndustrySettings
  /**
   * Shared by both topic cards. Each passes its own list name, 'services' or 'tools_software', so
   * selections and half-typed text stay separate.
   */
  topicSelection: TopicSelection
  /**
   * Null hides the Confidential Mode card whatever the industry is. Otherwise an account in
   * 'retail' sees the card only if the mode is on, while one in 'legal' sees it either way. The
   * check is also a type guard, which is what lets the card receive a status that can't be null.
   */
  confidential: ConfidentialStatus | null
  /**
   * Doesn't decide whether the card appears. Without this permission, the card shows a hint about
   * who can enable the mode instead of the button.
   */
  canManageConfidential: boolean
  onConfidentialEnabled: (status: ConfidentialStatus) => void
  /**
   * If undefined, the guide to the Memory Manager is left out, since its button would have nothing
   * to open.
   */
  onOpenMemory: (() => void) | undefined
}

/** Settings for what the assistant knows about the account's industry and tools. */
export function IndustryExpertiseTab(props: IndustryExpertiseTabProps) {
  const { settings, formActions, industrySettings, topicSelection, confidential, onOpenMemory } =
    props
  // The specialty field appears only if specialties has entries. Its extra “No specialty” option
  // has the value null, so that a choice can be cleared.
  const { specialties, suggestions } = industrySettings
  // Builds the props for a text area from a setting's name. They are spread last in the fields
  // below, so they would override a prop of the same name written before them.
  const field = bindFields(settings, formActions.change)
  return (
    <>
      <SettingsCard title="Industry" initiallyOpen>
        <p>Select your industry to customize the AI’s domain knowledge and terminology.</p>
        <FieldGrid columns={2}>
          <SelectField
            label="Industry"
            assistantFieldName="industry"
            options={INDUSTRIES}
            value={settings.industry}
            onChange={industrySettings.changeIndustry}
          />
          {specialties.length > 0 && (
            <SelectField
              label="Specialty"
              assistantFieldName="industry_specialty"
              options={[{ value: null, label: 'No specialty' }, ...specialties]}
              value={settings.industry_specialty}
              onChange={industrySettings.changeSpecialty}
            />
          )}
        </FieldGrid>
        {industrySettings.problem && (
          <Notice tone="error" onRetry={industrySettings.retry}>
            {industrySettings.problem}
            {industrySettings.isOutdated && ' The topics below are from your previous selection.'}
          </Notice>
        )}
      </SettingsCard>
      {shouldShowConfidentialMode(confidential, settings.industry) && (
        <ConfidentialModeCard
          status={confidential}
          canManage={props.canManageConfidential}
          accountName={settings.display_name || 'this account'}
          industry={settings.industry}
          onEnabled={props.onConfidentialEnabled}
        />
      )}
      <IndustryTopicsCard
        title="AI Expertise Topics"
        inputLabel="Add custom service"
        assistantFieldName="customServiceInput"
        list="services"
        suggestedTopics={suggestions.services}
        selectedTopics={settings.services}
        topicSelection={topicSelection}
      >
        <p>
          Topics Quorvin should be knowledgeable about. These are NOT your company’s service
          offerings — manage those on your <NewTabLink href="/company">Company Profile</NewTabLink>.
        </p>
      </IndustryTopicsCard>
      <IndustryTopicsCard
        title="Tools & Software"
        inputLabel="Add custom tool"
        assistantFieldName="customToolInput"
        list="tools_software"
        suggestedTopics={suggestions.tools}
        selectedTopics={settings.tools_software}
        topicSelection={topicSelection}
      >
        <p>Select or add the platforms and tools your team uses daily.</p>
      </IndustryTopicsCard>
      <SettingsCard title="Regulatory & Compliance Notes">
        <TextAreaField
          label="Any compliance or regulatory context the AI should always be aware of."
          placeholder="e.g., HIPAA compliance, state licensing requirements..."
          {...field('regulatory_notes')}
        />
      </SettingsCard>
      <SettingsCard title="Custom Expertise">
        <TextAreaField
          label="Anything else the AI should know about your organization. Included in every conversation."
          help={suggestions.placeholder}
          {...field('custom_expertise')}
        />
      </SettingsCard>
      {onOpenMemory && <MemoryGuideCard onOpen={onOpenMemory} />}
    </>
  )
}
