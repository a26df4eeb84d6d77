import type { ReactNode } from 'react'
import { CheckboxField, FieldGrid, HelpPopover, HintText } from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useFields } from '../useEditedRoutine.ts'
import { EditorSection, type EditorPartProps } from '../EditorSection.tsx'
import { hasConnectedIntegration } from '../tools/toolKeys.ts'
import type { DestinationKey } from './destinations.ts'
import { SettingField, SettingSelect } from './DestinationSettingField.tsx'
import {
  EmailDestinationFields,
  SlackDestinationFields,
  JiraDestinationFields,
  HubSpotDestinationFields,
} from './DestinationFields.tsx'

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
  const sectionProps = { edited, personaName }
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
        {...sectionProps}
        name="email"
        label={isTeam ? 'Email it to the team' : 'Email it to me'}
      >
        <EmailDestinationFields {...sectionProps} isTeam={isTeam} />
      </OutputDestinationSection>
      {!isTeam && (
        <OutputDestinationSection {...sectionProps} name="reminder" label="Add as a reminder" />
      )}
      <OutputDestinationSection
        {...sectionProps}
        name="slack"
        label="Post to Slack"
        needsConnection
      >
        <SlackDestinationFields {...sectionProps} />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...sectionProps}
        name="jira"
        label="Create a Jira ticket"
        needsConnection
      >
        <JiraDestinationFields {...sectionProps} />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...sectionProps}
        name="github"
        label="Create a GitHub issue"
        needsConnection
      >
        <SettingField
          {...sectionProps}
          destination="github"
          name="owner"
          label="Owner / organization"
          required
          placeholder="e.g., lanthornworks"
        />
        <SettingField
          {...sectionProps}
          destination="github"
          name="repo"
          label="Repository name"
          required
          placeholder="e.g., quorvin-monitor"
        />
        <SettingField
          {...sectionProps}
          destination="github"
          name="labels"
          label="Labels (optional, comma-separated)"
          placeholder="e.g., routine, monitoring, auto"
          help="Each run creates a new issue. Title is auto-generated from routine name + date."
        />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...sectionProps}
        name="onedrive"
        label="Save to OneDrive"
        needsConnection
      >
        <SettingField
          {...sectionProps}
          destination="onedrive"
          name="folder"
          label="Folder ID or path (optional)"
          placeholder="e.g., folder ID or path (blank = root)"
        />
        <SettingField
          {...sectionProps}
          destination="onedrive"
          name="filename"
          label="Filename template (optional)"
          placeholder="e.g., report-{{date}}.md"
          help="One Markdown file per run. Default filename uses the routine slug."
        />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...sectionProps}
        name="hubspot"
        label="Add HubSpot note"
        needsConnection
      >
        <HubSpotDestinationFields {...sectionProps} />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...sectionProps}
        name="jobnimbus"
        label="Create a JobNimbus task"
        needsConnection
      >
        <SettingField
          {...sectionProps}
          destination="jobnimbus"
          name="related_id"
          label="Related job or contact ID"
          required
          placeholder="Exact JobNimbus job/contact ID"
          help="Every JobNimbus task must be attached to one exact job or contact. Open that record in JobNimbus and copy its ID from the URL."
        />
        <SettingField
          {...sectionProps}
          destination="jobnimbus"
          name="task_type"
          label="Task type (optional when the account has one unique type)"
          placeholder="Exact configured JobNimbus task type"
        />
        <SettingField
          {...sectionProps}
          destination="jobnimbus"
          name="assignee"
          label="Assignee user ID (optional)"
          placeholder="Leave blank for unassigned"
          help="If filled in, the task will be assigned to this JobNimbus user. If blank, no owner is supplied."
        />
      </OutputDestinationSection>
      <OutputDestinationSection
        {...sectionProps}
        name="zoho"
        label="Create a Zoho task"
        needsConnection
      >
        <SettingSelect
          {...sectionProps}
          destination="zoho"
          name="priority"
          label="Priority (optional)"
          field="form.output.zoho.priority"
          options={ZOHO_PRIORITIES}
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

const ZOHO_PRIORITIES = [
  { value: '', label: 'Normal (default)' },
  { value: 'High', label: 'High' },
  { value: 'Normal', label: 'Normal' },
  { value: 'Low', label: 'Low' },
]
