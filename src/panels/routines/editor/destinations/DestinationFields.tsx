/*
 * Renders the inputs for the settings of an output destination, with one component per
 * destination, which the destinations section places below the checkbox of that destination. The
 * components keep no state of their own: each input names a destination and a setting, and the
 * shared setting fields read the value from the routine form and write changes back to it. The
 * Slack and Jira options come from the loaded editor data instead of the form. A setting name has
 * to match a key in destinations.ts. It is typed as a plain string, so a misspelled name compiles
 * but shows an empty value and finds no error message.
 */
import { HelpPopover, HintText, Notice } from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useRoutineFormFields } from '../routineStoreHooks.ts'
import type { SharedEditorProps } from '../EditorSection.tsx'
import { readDestinationChoices } from './destinations.ts'
import { SettingField, SettingSelect } from './settingFields.tsx'

/**
 * Most destinations need only the store. Slack takes the full shared props because its texts
 * mention the persona.
 */
type DestinationFieldsProps = Pick<SharedEditorProps, 'routineStore'>

interface EmailDestinationFieldsProps extends DestinationFieldsProps {
  /** Whether the results are sent to the team instead of a single recipient. */
  isTeam: boolean
}

/**
 * Replaces the recipient field by a hint for team routines, since the audience then decides who
 * gets the email. The subject applies in both cases. Hiding the recipient doesn't clear it: the
 * value stays in the form and is back when the routine is no longer for the team.
 */
export function EmailDestinationFields({ routineStore, isTeam }: EmailDestinationFieldsProps) {
  const { team_audience } = useRoutineFormFields(routineStore, 'team_audience')
  // Only "admins_only" is tested, so any other value, including an unset one, reads as "everyone
  // except clients".
  const audience = team_audience === 'admins_only' ? 'admins only' : 'everyone except clients'
  return (
    <>
      {isTeam ? (
        <HintText>Will be sent to everyone in the audience you picked above ({audience}).</HintText>
      ) : (
        <SettingField
          routineStore={routineStore}
          destination="email"
          name="to"
          label="Recipient email"
          inputMode="email"
          placeholder="you@company.example"
          help="Pre-filled from your profile. Change if you want it sent elsewhere."
        />
      )}
      <SettingField
        routineStore={routineStore}
        destination="email"
        name="subject"
        label="Subject line"
        placeholder="Routine: {{date}}"
      />
    </>
  )
}

/**
 * Shows either the channel menu or, without channels, instructions for adding the bot to one. Both
 * texts ask for a page refresh, because the list comes from the loaded editor data and nothing
 * here loads it again.
 */
export function SlackDestinationFields({ routineStore, personaName }: SharedEditorProps) {
  // The optional chaining covers editor data that isn't there. Undefined becomes an empty list, so
  // the code below needs no separate case for it.
  const channels = readDestinationChoices(useRoutineEditorData(routineStore)?.slackChannels)
  const inviteCommand = <code>/invite @{personaName.toLowerCase()}</code>
  // This return has to stay below the hook call above, since React requires the same hooks in the
  // same order on every render.
  if (channels.length === 0)
    return (
      <Notice tone="warning" className="qv-field-wide">
        <strong>No channels found.</strong> Make sure the {personaName} bot is added to at least one
        channel. In Slack, run {inviteCommand} in any channel you want this routine to post to, then
        refresh this page.
      </Notice>
    )
  // The first option has the value "" because that is what an unset setting reads as, so the menu
  // starts on the prompt instead of a real channel. A channel with ID "C1" and name "general"
  // becomes the option "#general" with the value "C1". Only the ID is stored.
  return (
    <SettingSelect
      routineStore={routineStore}
      destination="slack"
      name="channel_id"
      label="Channel"
      assistantFieldName="form.output.slack.channel_id"
      options={[
        { value: '', label: '— Pick a channel —' },
        ...channels.map(({ id, name }) => ({ value: id, label: `#${name}` })),
      ]}
      help={
        <HelpPopover expandsInPlace className="qv-auto-help">
          <p>
            Posts via the {personaName} bot in your connected workspace. The bot must be a member of
            the chosen channel — if you don&apos;t see a channel here, run {inviteCommand} in that
            channel and refresh this page.
          </p>
        </HelpPopover>
      }
    />
  )
}

/**
 * Covers two ways of using Jira: creating a ticket in a project, or commenting on an existing
 * ticket. Without projects, a notice replaces both menus, but the ticket field stays, as it
 * doesn't depend on the list.
 */
export function JiraDestinationFields({ routineStore }: DestinationFieldsProps) {
  // For a list of records, the ID is the "key" of the record if it has one, and otherwise its
  // "id". A record with the key "ROOF" and the name "Roofing" is therefore shown as "ROOF —
  // Roofing" and stored as "ROOF".
  const projects = readDestinationChoices(useRoutineEditorData(routineStore)?.jiraProjects)
  return (
    <>
      {projects.length === 0 ? (
        <Notice tone="warning" className="qv-field-wide">
          <strong>No Jira projects found.</strong> Either Jira isn&apos;t connected for this
          account, or the API token doesn&apos;t have access to any projects. Connect Jira via
          Settings or check token permissions.
        </Notice>
      ) : (
        <>
          <SettingSelect
            routineStore={routineStore}
            destination="jira"
            name="project"
            label="Project (required)"
            help="Where new tickets get created."
            assistantFieldName="form.output.jira.project"
            options={[
              { value: '', label: '— Pick a project —' },
              ...projects.map(({ id, name }) => ({ value: id, label: `${id} — ${name}` })),
            ]}
          />
          <SettingSelect
            routineStore={routineStore}
            destination="jira"
            name="issue_type"
            label="Issue type"
            assistantFieldName="form.output.jira.issue_type"
            options={JIRA_ISSUE_TYPES}
          />
        </>
      )}
      <SettingField
        routineStore={routineStore}
        destination="jira"
        name="ticket"
        label="OR — comment on an existing ticket instead"
        placeholder="ROOF-12 — only fill in if you want to comment instead of creating"
        help="Leave the ticket field blank to create a new Jira ticket in the selected project on every run. Fill it in to add a comment to that specific ticket on every run instead."
      />
    </>
  )
}

/**
 * There is no empty option, because parseOutputDestinations fills in "Task" when the stored
 * routine has no issue type. Keep "Task" in this list, or that default would match no option.
 * Declaring the list below its component works because it is read only when the component renders,
 * after the module has been evaluated.
 */
const JIRA_ISSUE_TYPES = [
  { value: 'Task', label: 'Task (default)' },
  { value: 'Bug', label: 'Bug' },
  { value: 'Story', label: 'Story' },
  { value: 'Epic', label: 'Epic' },
]

/**
 * The record ID only makes sense together with a kind of record, so its field appears once a
 * module is chosen.
 */
export function HubSpotDestinationFields({ routineStore }: DestinationFieldsProps) {
  // Read here in addition to the setting fields, so that this component renders again when the
  // module changes and can show or hide the record ID.
  const { output } = useRoutineFormFields(routineStore, 'output')
  return (
    <>
      <SettingSelect
        routineStore={routineStore}
        destination="hubspot"
        name="module"
        label="Associate with (optional)"
        assistantFieldName="form.output.hubspot.module"
        options={HUBSPOT_MODULES}
        help={`Leave "None" to create a standalone note. Otherwise, supply the record ID from HubSpot.`}
      />
      {output.hubspot.settings['module'] && (
        <SettingField
          routineStore={routineStore}
          destination="hubspot"
          name="id"
          label="HubSpot record ID"
          placeholder="HubSpot record ID"
        />
      )}
    </>
  )
}

/**
 * The empty value does two jobs: it is the unset state of the setting, and it is falsy, which
 * hides the record ID field. A nonempty value for "None" would make that field appear.
 */
const HUBSPOT_MODULES = [
  { value: '', label: 'None — standalone note' },
  { value: 'contacts', label: 'Contact' },
  { value: 'companies', label: 'Company' },
  { value: 'deals', label: 'Deal' },
]

/**
 * Labels are kept as the single string the user typed. Nothing here splits it at the commas.
 */
export function GitHubDestinationFields({ routineStore }: DestinationFieldsProps) {
  return (
    <>
      <SettingField
        routineStore={routineStore}
        destination="github"
        name="owner"
        label="Owner / organization"
        required
        placeholder="e.g., lanthornworks"
      />
      <SettingField
        routineStore={routineStore}
        destination="github"
        name="repo"
        label="Repository name"
        required
        placeholder="e.g., quorvin-monitor"
      />
      <SettingField
        routineStore={routineStore}
        destination="github"
        name="labels"
        label="Labels (optional, comma-separated)"
        placeholder="e.g., routine, monitoring, auto"
        help="Each run creates a new issue. Title is auto-generated from routine name + date."
      />
    </>
  )
}

/**
 * Both settings may stay blank, in which case they are saved as empty strings. The braces in the
 * filename placeholder are literal text, since a quoted JSX attribute isn't evaluated, and the
 * placeholder never becomes the value.
 */
export function OneDriveDestinationFields({ routineStore }: DestinationFieldsProps) {
  return (
    <>
      <SettingField
        routineStore={routineStore}
        destination="onedrive"
        name="folder"
        label="Folder ID or path (optional)"
        placeholder="e.g., folder ID or path (blank = root)"
      />
      <SettingField
        routineStore={routineStore}
        destination="onedrive"
        name="filename"
        label="Filename template (optional)"
        placeholder="e.g., report-{{date}}.md"
        help="One Markdown file per run. Default filename uses the routine slug."
      />
    </>
  )
}

/**
 * The IDs and the task type are typed by hand instead of picked from a menu, hence the
 * placeholders that ask for the exact text.
 */
export function JobNimbusDestinationFields({ routineStore }: DestinationFieldsProps) {
  return (
    <>
      <SettingField
        routineStore={routineStore}
        destination="jobnimbus"
        name="related_id"
        label="Related job or contact ID"
        required
        placeholder="Exact JobNimbus job/contact ID"
        help="Every JobNimbus task must be attached to one exact job or contact. Open that record in JobNimbus and copy its ID from the URL."
      />
      <SettingField
        routineStore={routineStore}
        destination="jobnimbus"
        name="task_type"
        label="Task type (optional when the account has one unique type)"
        placeholder="Exact configured JobNimbus task type"
      />
      <SettingField
        routineStore={routineStore}
        destination="jobnimbus"
        name="assignee"
        label="Assignee user ID (optional)"
        placeholder="Leave blank for unassigned"
        help="If filled in, the task will be assigned to this JobNimbus user. If blank, no owner is supplied."
      />
    </>
  )
}

export function ZohoDestinationFields({ routineStore }: DestinationFieldsProps) {
  return (
    <SettingSelect
      routineStore={routineStore}
      destination="zoho"
      name="priority"
      label="Priority (optional)"
      assistantFieldName="form.output.zoho.priority"
      options={ZOHO_PRIORITIES}
    />
  )
}

/**
 * The first and third options differ in what is stored: "" leaves the priority unset, whereas
 * "Normal" states it explicitly. A routine without a stored priority is read as "" and so shows
 * "Normal (default)".
 */
const ZOHO_PRIORITIES = [
  { value: '', label: 'Normal (default)' },
  { value: 'High', label: 'High' },
  { value: 'Normal', label: 'Normal' },
  { value: 'Low', label: 'Low' },
]
