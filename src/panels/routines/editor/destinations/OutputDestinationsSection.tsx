import type { ReactNode } from 'react'
import { CheckboxField, FieldGrid, HelpPopover, HintText } from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useFields } from '../useEditedRoutine.ts'
import { EditorSection, type EditorPartProps } from '../EditorSection.tsx'
import { hasConnectedIntegration } from '../tools/toolKeys.ts'
import type { DestinationKey } from './destinations.ts'
import {
  EmailDestinationFields,
  SlackDestinationFields,
  JiraDestinationFields,
  HubSpotDestinationFields,
  GitHubDestinationFields,
  OneDriveDestinationFields,
  JobNimbusDestinationFields,
  ZohoDestinationFields,
} from './DestinationFields.tsx'

const DISCONNECTED_DESTINATION_HINT = 'Disconnected — will be skipped until reconnected'

/**
 * Lets the user choose where the results of a routine are sent, in addition to the chat.
 *
 * The `field` of a checkbox is the name by which the assistant identifies it. "Field" and "checked"
 * aren't mistakes: these names are agreed with the service.
 */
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
        assistantFieldName="Field"
        value
        disabled
        onChange={() => {}}
      />
      <DestinationOption
        edited={edited}
        name="email"
        label={isTeam ? 'Email it to the team' : 'Email it to me'}
      >
        <EmailDestinationFields edited={edited} isTeam={isTeam} />
      </DestinationOption>
      {!isTeam && <DestinationOption edited={edited} name="reminder" label="Add as a reminder" />}
      <DestinationOption edited={edited} name="slack" label="Post to Slack" needsConnection>
        <SlackDestinationFields edited={edited} personaName={personaName} />
      </DestinationOption>
      <DestinationOption edited={edited} name="jira" label="Create a Jira ticket" needsConnection>
        <JiraDestinationFields edited={edited} />
      </DestinationOption>
      <DestinationOption
        edited={edited}
        name="github"
        label="Create a GitHub issue"
        needsConnection
      >
        <GitHubDestinationFields edited={edited} />
      </DestinationOption>
      <DestinationOption edited={edited} name="onedrive" label="Save to OneDrive" needsConnection>
        <OneDriveDestinationFields edited={edited} />
      </DestinationOption>
      <DestinationOption edited={edited} name="hubspot" label="Add HubSpot note" needsConnection>
        <HubSpotDestinationFields edited={edited} />
      </DestinationOption>
      <DestinationOption
        edited={edited}
        name="jobnimbus"
        label="Create a JobNimbus task"
        needsConnection
      >
        <JobNimbusDestinationFields edited={edited} />
      </DestinationOption>
      <DestinationOption edited={edited} name="zoho" label="Create a Zoho task" needsConnection>
        <ZohoDestinationFields edited={edited} />
      </DestinationOption>
    </EditorSection>
  )
}

interface DestinationOptionProps extends Pick<EditorPartProps, 'edited'> {
  name: DestinationKey
  label: string
  /**
   * Whether the destination is an external service that has to be connected. Its checkbox is then
   * only shown if the service is connected, or if the destination was already selected.
   */
  needsConnection?: boolean
  children?: ReactNode
}

/** A checkbox that selects a destination, and the settings of the destination below it. */
function DestinationOption(props: DestinationOptionProps) {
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
        assistantFieldName="checked"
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
