import { HelpPopover, HintText, Notice } from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useFields } from '../useEditedRoutine.ts'
import type { EditorPartProps } from '../EditorSection.tsx'
import { readDestinationChoices } from './destinations.ts'
import { SettingField, SettingSelect } from './DestinationSettingField.tsx'

export function EmailDestinationFields({ isTeam, ...part }: EditorPartProps & { isTeam: boolean }) {
  const { team_audience } = useFields(part.edited, 'team_audience')
  const audience = team_audience === 'admins_only' ? 'admins only' : 'everyone except clients'
  return (
    <>
      {isTeam ? (
        <HintText>Will be sent to everyone in the audience you picked above ({audience}).</HintText>
      ) : (
        <SettingField
          {...part}
          destination="email"
          name="to"
          label="Recipient email"
          inputMode="email"
          placeholder="you@company.example"
          help="Pre-filled from your profile. Change if you want it sent elsewhere."
        />
      )}
      <SettingField
        {...part}
        destination="email"
        name="subject"
        label="Subject line"
        placeholder="Routine: {{date}}"
      />
    </>
  )
}

export function SlackDestinationFields(part: EditorPartProps) {
  const channels = readDestinationChoices(useRoutineEditorData(part.edited)?.slackChannels)
  const bot = <code>/invite @{part.personaName.toLowerCase()}</code>
  if (channels.length === 0)
    return (
      <Notice tone="warning" className="qv-field-wide">
        <strong>No channels found.</strong> Make sure the {part.personaName} bot is added to at
        least one channel. In Slack, run {bot} in any channel you want this routine to post to, then
        refresh this page.
      </Notice>
    )
  return (
    <SettingSelect
      {...part}
      destination="slack"
      name="channel_id"
      label="Channel"
      field="form.output.slack.channel_id"
      options={[
        { value: '', label: '— Pick a channel —' },
        ...channels.map(({ id, name }) => ({ value: id, label: `#${name}` })),
      ]}
      help={
        <HelpPopover expandsInPlace className="qv-auto-help">
          <p>
            Posts via the {part.personaName} bot in your connected workspace. The bot must be a
            member of the chosen channel — if you don&apos;t see a channel here, run {bot} in that
            channel and refresh this page.
          </p>
        </HelpPopover>
      }
    />
  )
}

export function JiraDestinationFields(part: EditorPartProps) {
  const projects = readDestinationChoices(useRoutineEditorData(part.edited)?.jiraProjects)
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
            {...part}
            destination="jira"
            name="project"
            label="Project (required)"
            help="Where new tickets get created."
            field="form.output.jira.project"
            options={[
              { value: '', label: '— Pick a project —' },
              ...projects.map(({ id, name }) => ({ value: id, label: `${id} — ${name}` })),
            ]}
          />
          <SettingSelect
            {...part}
            destination="jira"
            name="issue_type"
            label="Issue type"
            field="form.output.jira.issue_type"
            options={JIRA_ISSUE_TYPES}
          />
        </>
      )}
      <SettingField
        {...part}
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

export function HubSpotDestinationFields(part: EditorPartProps) {
  const { output } = useFields(part.edited, 'output')
  return (
    <>
      <SettingSelect
        {...part}
        destination="hubspot"
        name="module"
        label="Associate with (optional)"
        field="form.output.hubspot.module"
        options={HUBSPOT_MODULES}
        help={`Leave "None" to create a standalone note. Otherwise, supply the record ID from HubSpot.`}
      />
      {output.hubspot.settings['module'] && (
        <SettingField
          {...part}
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
