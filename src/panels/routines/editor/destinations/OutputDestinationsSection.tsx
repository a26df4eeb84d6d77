import type { ReactNode } from 'react'
import {
  CheckboxField,
  FieldGrid,
  HelpPopover,
  HintText,
  Notice,
  SelectField,
  TextField,
} from '../../../../kit/ui/index.ts'
import {
  useRoutineEditorData,
  useRoutineFieldError,
  useFields,
} from '../createEditedRoutineStore.ts'
import { EditorSection, type EditorPartProps } from '../EditorSection.tsx'
import { hasConnectedIntegration } from '../tools/toolKeys.ts'
import { DESTINATIONS, readDestinationChoices, type DestinationKey } from './destinations.ts'

const DISCONNECTED_DESTINATION_HINT = 'Disconnected — will be skipped until reconnected'

/** Lets the user choose where the results of a routine are sent, in addition to the chat. */
export function OutputDestinationsSection({ edited, personaName }: EditorPartProps) {
  const { visibility, routine_mode } = useFields(edited, 'visibility', 'routine_mode')
  const title = `Where should ${personaName} send results?`
  if (routine_mode === 'compare')
    return (
      <EditorSection title={title}>
        <HintText>You can set this after you create the routine.</HintText>
      </EditorSection>
    )
  const isTeam = visibility === 'team'
  const part = { edited, personaName }
  return (
    <EditorSection title={title}>
      <HelpPopover expandsInPlace className="qv-auto-help">
        <HintText>
          Every run is automatically saved to memory — searchable later by asking {personaName} in
          chat (&quot;what did my routine find about X?&quot;). Significant findings are also
          flagged to surface in briefings. Pick any <em>additional</em> places you want the output
          delivered.
        </HintText>
      </HelpPopover>
      <CheckboxField
        label="Show me in chat"
        help="Always on"
        field="Field"
        value
        disabled
        onChange={() => {}}
      />
      <OutputDestinationSection
        {...part}
        name="email"
        label={isTeam ? 'Email it to the team' : 'Email it to me'}
      >
        <EmailDestinationFields {...part} isTeam={isTeam} />
      </OutputDestinationSection>
      {!isTeam && <OutputDestinationSection {...part} name="reminder" label="Add as a reminder" />}
      <OutputDestinationSection {...part} name="slack" label="Post to Slack" needsConnection>
        <SlackDestinationFields {...part} />
      </OutputDestinationSection>
      <OutputDestinationSection {...part} name="jira" label="Create a Jira ticket" needsConnection>
        <JiraDestinationFields {...part} />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...part}
        name="github"
        label="Create a GitHub issue"
        needsConnection
      >
        <SettingField
          {...part}
          destination="github"
          name="owner"
          label="Owner / organization"
          required
          placeholder="e.g., lanthornworks"
        />
        <SettingField
          {...part}
          destination="github"
          name="repo"
          label="Repository name"
          required
          placeholder="e.g., quorvin-monitor"
        />
        <SettingField
          {...part}
          destination="github"
          name="labels"
          label="Labels (optional, comma-separated)"
          placeholder="e.g., routine, monitoring, auto"
          help="Each run creates a new issue. Title is auto-generated from routine name + date."
        />
      </OutputDestinationSection>
      <OutputDestinationSection {...part} name="onedrive" label="Save to OneDrive" needsConnection>
        <SettingField
          {...part}
          destination="onedrive"
          name="folder"
          label="Folder ID or path (optional)"
          placeholder="e.g., folder ID or path (blank = root)"
        />
        <SettingField
          {...part}
          destination="onedrive"
          name="filename"
          label="Filename template (optional)"
          placeholder="e.g., report-{{date}}.md"
          help="One Markdown file per run. Default filename uses the routine slug."
        />
      </OutputDestinationSection>
      <OutputDestinationSection {...part} name="hubspot" label="Add HubSpot note" needsConnection>
        <HubSpotDestinationFields {...part} />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...part}
        name="jobnimbus"
        label="Create a JobNimbus task"
        needsConnection
      >
        <SettingField
          {...part}
          destination="jobnimbus"
          name="related_id"
          label="Related job or contact ID"
          required
          placeholder="Exact JobNimbus job/contact ID"
          help="Every JobNimbus task must be attached to one exact job or contact. Open that record in JobNimbus and copy its ID from the URL."
        />
        <SettingField
          {...part}
          destination="jobnimbus"
          name="task_type"
          label="Task type (optional when the account has one unique type)"
          placeholder="Exact configured JobNimbus task type"
        />
        <SettingField
          {...part}
          destination="jobnimbus"
          name="assignee"
          label="Assignee user ID (optional)"
          placeholder="Leave blank for unassigned"
          help="If filled in, the task will be assigned to this JobNimbus user. If blank, no owner is supplied."
        />
      </OutputDestinationSection>
      <OutputDestinationSection {...part} name="zoho" label="Create a Zoho task" needsConnection>
        <SettingSelect
          {...part}
          destination="zoho"
          name="priority"
          label="Priority (optional)"
          field="form.output.zoho.priority"
          options={PRIORITIES}
        />
      </OutputDestinationSection>
    </EditorSection>
  )
}

interface DestinationProps extends EditorPartProps {
  name: DestinationKey
  label: string
  /**
   * Whether the destination is an external service that has to be connected. Its checkbox is then
   * only shown if the service is connected, or if the destination was already selected.
   */
  needsConnection?: boolean
  children?: ReactNode
}

function OutputDestinationSection(props: DestinationProps) {
  const { edited, name, label, needsConnection = false, children } = props
  const { output } = useFields(edited, 'output')
  const context = useRoutineEditorData(edited)
  const { enabled } = output[name]
  const isConnected = !needsConnection || hasConnectedIntegration(context?.integrations, name)
  if (!isConnected && !enabled) return null
  return (
    <div>
      <CheckboxField
        label={label}
        help={isConnected ? undefined : DISCONNECTED_DESTINATION_HINT}
        field="checked"
        disabled={!isConnected}
        value={enabled}
        onChange={(isOn) =>
          edited.update((form) => ({
            output: { ...form.output, [name]: { ...form.output[name], enabled: isOn } },
          }))
        }
      />
      {enabled && isConnected && children && (
        <FieldGrid columns={2} className="qv-routine-destination-details">
          {children}
        </FieldGrid>
      )}
    </div>
  )
}

interface SettingProps extends EditorPartProps {
  destination: DestinationKey
  name: string
  label: string
  placeholder?: string
  inputMode?: 'email'
  help?: ReactNode
  required?: boolean
}

/**
 * Returns the value of one setting of a destination, such as the email address, with its error and
 * a function to change it.
 */
function useOutputDestinationSetting({
  edited,
  destination,
  name,
}: Pick<SettingProps, 'edited' | 'destination' | 'name'>) {
  const { output } = useFields(edited, 'output')
  const settings: Record<string, { field: string }> = DESTINATIONS[destination].settings
  return {
    value: output[destination].settings[name] ?? '',
    error: useRoutineFieldError(edited, settings[name]?.field ?? ''),
    onChange: (value: string) =>
      edited.update((form) => {
        const current = form.output[destination]
        const changed = { ...current, settings: { ...current.settings, [name]: value } }
        return { output: { ...form.output, [destination]: changed } }
      }),
  }
}

const SettingField = ({
  edited,
  personaName: _,
  destination,
  name,
  ...fieldProps
}: SettingProps) => (
  <TextField
    field="value"
    {...fieldProps}
    {...useOutputDestinationSetting({ edited, destination, name })}
  />
)

interface ChoiceProps extends SettingProps {
  field: string
  options: readonly { value: string; label: string }[]
}

const SettingSelect = ({
  edited,
  personaName: _,
  destination,
  name,
  placeholder: __,
  ...fieldProps
}: ChoiceProps) => (
  <SelectField {...fieldProps} {...useOutputDestinationSetting({ edited, destination, name })} />
)

const PRIORITIES = [
  { value: '', label: 'Normal (default)' },
  { value: 'High', label: 'High' },
  { value: 'Normal', label: 'Normal' },
  { value: 'Low', label: 'Low' },
]

function EmailDestinationFields({ isTeam, ...part }: EditorPartProps & { isTeam: boolean }) {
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

function SlackDestinationFields(part: EditorPartProps) {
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

const ISSUE_TYPES = [
  { value: 'Task', label: 'Task (default)' },
  { value: 'Bug', label: 'Bug' },
  { value: 'Story', label: 'Story' },
  { value: 'Epic', label: 'Epic' },
]

function JiraDestinationFields(part: EditorPartProps) {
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
            options={ISSUE_TYPES}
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

const MODULES = [
  { value: '', label: 'None — standalone note' },
  { value: 'contacts', label: 'Contact' },
  { value: 'companies', label: 'Company' },
  { value: 'deals', label: 'Deal' },
]

function HubSpotDestinationFields(part: EditorPartProps) {
  const { output } = useFields(part.edited, 'output')
  return (
    <>
      <SettingSelect
        {...part}
        destination="hubspot"
        name="module"
        label="Associate with (optional)"
        field="form.output.hubspot.module"
        options={MODULES}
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
