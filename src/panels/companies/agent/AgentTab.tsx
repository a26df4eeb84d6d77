import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { Form } from '../../../kit/data/index.ts'
import { FieldGrid, HintText, Section, SelectField } from '../../../kit/ui/index.ts'
import { SettingsFooter } from '../editor/SettingsFooter.tsx'
import type { TabProps } from '../editor/tabs.ts'
import { useCompanySettingsForm } from '../editor/useCompanySettingsForm.ts'
import { SupportKnowledge } from '../support/SupportKnowledge.tsx'
import {
  AGENT_CHOICES,
  describeAfterHoursMode,
  readAgentSettings,
  saveAgentSettings,
  serializeAgentSettings,
  type AgentSetting,
  type AgentSettings,
} from './agentSettings.ts'

const JOB_UPDATES_HELP =
  'Uses JobNimbus. Ask for the customer’s full name and property address, not a job number. Callback mode withholds progress, scheduling and pricing. Status mode shares only the recorded status; internal notes and Job pricing stay private. General product pricing still follows Verbal Quoting above.'

/** Settings that control how the assistant represents the company to its customers. */
export default function AgentTab({ detail, onSaved, changeOptimistically }: TabProps) {
  const { form, savedMessage, submit } = useCompanySettingsForm({
    detail,
    onSaved,
    changeOptimistically,
    read: readAgentSettings,
    serialize: serializeAgentSettings,
    save: saveAgentSettings,
  })
  const { values } = form
  usePanelAdapter({
    view: 'company:agent',
    filters: {
      verbal_quoting: values.verbal_quoting,
      estimate_generation: values.estimate_generation,
      default_quote_permission: values.default_quoting_permission,
      share_team: values.share_team_contacts,
      after_hours: values.after_hours_mode,
      off_topic: values.off_topic_handling,
      complaint: values.complaint_handling,
    },
  })
  return (
    <>
      <form className="qv-company-form" aria-label="AI Agent Settings" onSubmit={submit}>
        <h3>AI Agent Settings</h3>
        <HintText>
          Choose how Quorvin represents your company. Open a section to adjust its settings.
        </HintText>
        <Section title="Pricing & estimates" icon="money">
          <FieldGrid columns={2}>
            <Setting
              form={form}
              name="verbal_quoting"
              label="Verbal Quoting"
              help="Master switch for AI pricing disclosure."
            />
            <Setting form={form} name="estimate_generation" label="Estimate Generation" />
            <Setting
              form={form}
              name="default_quoting_permission"
              label="Default Quoting Permission"
              help="Default for new products & CSV imports."
            />
          </FieldGrid>
        </Section>
        <Section title="Conversation & privacy" icon="chat">
          <FieldGrid columns={2}>
            <Setting
              form={form}
              name="phone_job_updates"
              label="Phone: customer Job updates"
              help={JOB_UPDATES_HELP}
            />
            <Setting form={form} name="share_team_contacts" label="Share Team Contacts" />
            <Setting form={form} name="off_topic_handling" label="Off-Topic" />
            <Setting form={form} name="complaint_handling" label="Complaint Handling" />
          </FieldGrid>
        </Section>
        <Section title="After-hours service" icon="clock">
          <Setting
            form={form}
            name="after_hours_mode"
            label="After-Hours Mode"
            help={describeAfterHoursMode(values.after_hours_mode)}
          />
        </Section>
        <SettingsFooter form={form} savedMessage={savedMessage} saveLabel="Save Agent Settings" />
      </form>
      <SupportKnowledge companyId={detail.company.id} />
    </>
  )
}

interface SettingProps {
  form: Form<AgentSettings>
  name: AgentSetting
  label: string
  help?: string
}

const Setting = ({ form, name, ...fieldProps }: SettingProps) => (
  <SelectField {...fieldProps} options={AGENT_CHOICES[name]} {...form.field(name)} />
)
