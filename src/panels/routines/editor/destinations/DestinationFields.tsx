import { HelpPopover, HintText, Notice } from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useFields } from '../useEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'
import { readDestinationChoices } from './destinations.ts'
import { SettingField, SettingSelect } from './settingFields.tsx'

/*
 * The `field` of a select field is the name by which the assistant identifies it. Text fields don't
 * need one, because `SettingField` has the same name for all of them.
 */

type DestinationFieldsProps = Pick<EditorPartProps, 'edited'>

interface EmailDestinationFieldsProps extends DestinationFieldsProps {
  /** Whether the results are sent to the team instead of a single recipient. */
  isTeam: boolean
}

export function EmailDestinationFields({ edited, isTeam }: EmailDestinationFieldsProps) {
  const { team_audience } = useFields(edited, 'team_audience')
  const audience = team_audience === 'admins_only' ? 'admins only' : 'everyone except clients'
  return (
    <>
      {isTeam ? (
        <HintText>Will be sent to everyone in the audience you picked above ({audience}).</HintText>
      ) : (
        <SettingField
          edited={edited}
          destination="email"
          name="to"
          label="Recipient email"
          inputMode="email"
          placeholder="you@company.example"
          help="Pre-filled from your profile. Change if you want it sent elsewhere."
        />
      )}
      <SettingField
        edited={edited}
        destination="email"
        name="subject"
        label="Subject line"
        placeholder="Routine: {{date}}"
      />
    </>
  )
}

export function SlackDestinationFields({ edited, personaName }: EditorPartProps) {
  const channels = readDestinationChoices(useRoutineEditorData(edited)?.slackChannels)
  const bot = <code>/invite @{personaName.toLowerCase()}</code>
  if (channels.length === 0)
    return (
      <Notice tone="warning" className="qv-field-wide">
        <strong>No channels found.</strong> Make sure the {personaName} bot is added to at least one
        channel. In Slack, run {bot} in any channel you want this routine to post to, then refresh
        this page.
      </Notice>
    )
  return (
    <SettingSelect
      edited={edited}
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
            the chosen channel — if you don&apos;t see a channel here, run {bot} in that channel and
            refresh this page.
          </p>
        </HelpPopover>
      }
    />
  )
}

export function JiraDestinationFields({ edited }: DestinationFieldsProps) {
  const projects = readDestinationChoices(useRoutineEditorData(edited)?.jiraProjects)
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
            edited={edited}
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
            edited={edited}
            destination="jira"
            name="issue_type"
            label="Issue type"
            assistantFieldName="form.output.jira.issue_type"
            options={JIRA_ISSUE_TYPES}
          />
        </>
      )}
      <SettingField
        edited={edited}
        destination="jira"
        name="ticket"
        label="OR — comment on an existing ticket instead"
        placeholder="ROOF-12 — only fill in if you want to comment instead of creating"
        help="Leave the ticket field blank to create a new Jira ticket in the selected project on every run. Fill it in to add a comment to that specific ticket on every run instead."
      />
    </>
  )
}

const JIRA_ISSUE_TYPES = [
  { value: 'Task', label: 'Task (default)' },
  { value: 'Bug', label: 'Bug' },
  { value: 'Story', label: 'Story' },
  { value: 'Epic', label: 'Epic' },
]

export function HubSpotDestinationFields({ edited }: DestinationFieldsProps) {
  const { output } = useFields(edited, 'output')
  return (
    <>
      <SettingSelect
        edited={edited}
        destination="hubspot"
        name="module"
        label="Associate with (optional)"
        assistantFieldName="form.output.hubspot.module"
        options={HUBSPOT_MODULES}
        help={`Leave "None" to create a standalone note. Otherwise, supply the record ID from HubSpot.`}
      />
      {output.hubspot.settings['module'] && (
        <SettingField
          edited={edited}
          destination="hubspot"
          name="id"
          label="HubSpot record ID"
          placeholder="HubSpot record ID"
        />
      )}
    </>
  )
}

const HUBSPOT_MODULES = [
  { value: '', label: 'None — standalone note' },
  { value: 'contacts', label: 'Contact' },
  { value: 'companies', label: 'Company' },
  { value: 'deals', label: 'Deal' },
]

export function GitHubDestinationFields({ edited }: DestinationFieldsProps) {
  return (
    <>
      <SettingField
        edited={edited}
        destination="github"
        name="owner"
        label="Owner / organization"
        required
        placeholder="e.g., lanthornworks"
      />
      <SettingField
        edited={edited}
        destination="github"
        name="repo"
        label="Repository name"
        required
        placeholder="e.g., quorvin-monitor"
      />
      <SettingField
        edited={edited}
        destination="github"
        name="labels"
        label="Labels (optional, comma-separated)"
        placeholder="e.g., routine, monitoring, auto"
        help="Each run creates a new issue. Title is auto-generated from routine name + date."
      />
    </>
  )
}

export function OneDriveDestinationFields({ edited }: DestinationFieldsProps) {
  return (
    <>
      <SettingField
        edited={edited}
        destination="onedrive"
        name="folder"
        label="Folder ID or path (optional)"
        placeholder="e.g., folder ID or path (blank = root)"
      />
      <SettingField
        edited={edited}
        destination="onedrive"
        name="filename"
        label="Filename template (optional)"
        placeholder="e.g., report-{{date}}.md"
        help="One Markdown file per run. Default filename uses the routine slug."
      />
    </>
  )
}

export function JobNimbusDestinationFields({ edited }: DestinationFieldsProps) {
  return (
    <>
      <SettingField
        edited={edited}
        destination="jobnimbus"
        name="related_id"
        label="Related job or contact ID"
        required
        placeholder="Exact JobNimbus job/contact ID"
        help="Every JobNimbus task must be attached to one exact job or contact. Open that record in JobNimbus and copy its ID from the URL."
      />
      <SettingField
        edited={edited}
        destination="jobnimbus"
        name="task_type"
        label="Task type (optional when the account has one unique type)"
        placeholder="Exact configured JobNimbus task type"
      />
      <SettingField
        edited={edited}
        destination="jobnimbus"
        name="assignee"
        label="Assignee user ID (optional)"
        placeholder="Leave blank for unassigned"
        help="If filled in, the task will be assigned to this JobNimbus user. If blank, no owner is supplied."
      />
    </>
  )
}

export function ZohoDestinationFields({ edited }: DestinationFieldsProps) {
  return (
    <SettingSelect
      edited={edited}
      destination="zoho"
      name="priority"
      label="Priority (optional)"
      assistantFieldName="form.output.zoho.priority"
      options={ZOHO_PRIORITIES}
    />
  )
}

const ZOHO_PRIORITIES = [
  { value: '', label: 'Normal (default)' },
  { value: 'High', label: 'High' },
  { value: 'Normal', label: 'Normal' },
  { value: 'Low', label: 'Low' },
]
