/*
 * Provides two separate forms for the lead tracker's settings: one for CRM imports and one for
 * reminders. Both get their state and saving from useLeadSettingsForm and their frame from
 * SettingsForm. Either form submits the complete settings together with the revision they are
 * based on, and the reply is written back into the loaded list of leads, which carries the
 * preferences.
 */
import type { ReactNode } from 'react'
import { useForm, type Loaded } from '../../../kit/data/index.ts'
import {
  CheckboxGroupField,
  CheckboxField,
  FormFooter,
  HintText,
  NumberField,
  Section,
  type ShowToast,
} from '../../../kit/ui/index.ts'
import {
  saveLeadTrackerSettings,
  type CrmConnection,
  type LeadPage,
  type LeadPreferences,
} from '../requests.ts'

interface LeadSettingsProps {
  /**
   * Supplies both the form's initial values and the revision sent with a save, so the two have to
   * come from the same load.
   */
  preferences: LeadPreferences
  /** The loaded list of leads. Its response also contains the settings. */
  list: Pick<Loaded<LeadPage>, 'setData'>
  toast: ShowToast
}

interface ConnectionSettingsProps extends LeadSettingsProps {
  connections: readonly CrmConnection[]
}

/** Lets the user select the CRMs whose leads are imported automatically. */
export function CrmImportSettings({ connections, ...props }: ConnectionSettingsProps) {
  // The connections only provide the options; the form itself edits the keys in pull_connections.
  // With no connections the checkboxes give way to a text, but the form and its footer remain.
  const form = useLeadSettingsForm(props)
  return (
    <SettingsForm form={form} heading="Bring CRM leads into view">
      <Section title="How CRM imports work" isCollapsedOnPhone toolGroup="people">
        <p>
          Choose which connections contribute recent leads. Each remains separate. Imports refresh
          about every 15 minutes and preserve your local edits.
        </p>
      </Section>
      {connections.length === 0 ? (
        <p>No supported CRM connection is available. You can use Lead Tracker on its own.</p>
      ) : (
        <CheckboxGroupField
          label="CRM connections"
          hideLabel
          options={connections.map(({ key, label }) => ({
            value: key,
            assistantFieldName: `import_${key}`,
            label,
            help: 'Import recent leads and refresh linked CRM status.',
          }))}
          value={form.values.pull_connections}
          onChange={(pull_connections) => form.change({ pull_connections })}
        />
      )}
      <Section title="Supported imports & limits" isCollapsedOnPhone toolGroup="people">
        <HintText>
          Zoho leads, HubSpot lead-stage contacts and JobNimbus contacts are supported. JobNimbus
          imports contacts as potential leads; it does not infer your custom sales stages. Each
          refresh reviews up to 200 recent records (100 for JobNimbus) and 10 tracked records; this
          is not a full CRM mirror. Other CRM tools remain available through their existing chat
          capabilities.
        </HintText>
      </Section>
    </SettingsForm>
  )
}

/** Settings for reminders about inactive leads. */
export function FollowUpReminderSettings(props: LeadSettingsProps) {
  // Holds its own form state, so edits made here are not part of what the import form submits, and
  // the other way round.
  const form = useLeadSettingsForm(props)
  return (
    <SettingsForm form={form} heading="A nudge when nothing moves">
      <NumberField
        label="After this many days without activity"
        className="qv-lead-days"
        min={1}
        max={365}
        checksRangeOnBlur
        required
        {...form.field('inactivity_days')}
      />
      <div>
        <CheckboxField
          label="In-app notification + mobile push"
          help="Push follows your existing app permissions and privacy settings."
          {...form.field('internal')}
        />
        <CheckboxField
          label="Email reminder"
          help="Uses your reminder-email preference."
          {...form.field('email')}
        />
        <CheckboxField
          label="Include in morning updates"
          help="Appears in your existing morning briefing subscription."
          {...form.field('morning')}
        />
      </div>
      <Section title="How reminders work" isCollapsedOnPhone toolGroup="people">
        <HintText>
          A scheduled follow-up can trigger sooner. One reminder per inactivity period and channel;
          mark followed up to begin a new period. Won, lost, archived and trashed leads stop
          reminders.
        </HintText>
      </Section>
    </SettingsForm>
  )
}

/**
 * The form covers all settings, not just the fields that a component displays. Saving the
 * reminders therefore also sends pull_connections with the value it had in `preferences`.
 */
function useLeadSettingsForm({ preferences, list, toast }: LeadSettingsProps) {
  return useForm(preferences.settings, async (settings) => {
    // Sends the revision of `preferences` as the expected one, so that the service can reject a
    // change based on outdated settings. With revision 4, a reply whose revision reads as 0 is
    // counted as 5. If saving fails, the error leaves this function here, and neither the list nor
    // the toast is touched.
    const saved = await saveLeadTrackerSettings(settings, preferences)
    // Stores the new revision along with the settings. Without this, the list would keep the old
    // revision, and a later save based on it could be rejected as a conflict.
    list.setData((current) => ({ ...current, preferences: saved.preferences }))
    // An empty message from the service falls back to the fixed text.
    toast(saved.message || 'Preferences saved.')
    return settings
  })
}

interface SettingsFormProps {
  /**
   * Derived from the hook, so the type follows the settings' fields without being declared again.
   */
  form: ReturnType<typeof useLeadSettingsForm>
  heading: string
  children: ReactNode
}

/**
 * Saving is enabled only while the form has changes, so unchanged settings don't use up a
 * revision.
 */
const SettingsForm = ({ form, heading, children }: SettingsFormProps) => (
  <form onSubmit={form.submit}>
    <h3>{heading}</h3>
    {children}
    <FormFooter form={form} saveLabel="Save preferences" canSave={form.dirty} />
  </form>
)
