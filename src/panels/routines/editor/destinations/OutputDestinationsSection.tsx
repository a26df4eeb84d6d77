/*
 * Builds the part of the routine editor where the user selects output destinations. The section
 * decides from the mode and visibility of the routine which options to offer, and wraps the
 * settings of each in a shared option component. That component reads the enabled flag from the
 * form and the connected integrations from the editor data, then decides whether the checkbox and
 * the settings appear. Selecting a destination changes only its enabled flag, so settings that
 * were already entered survive switching it off and on again.
 */
import type { ReactNode } from 'react'
import { CheckboxField, FieldGrid, HelpPopover, HintText } from '../../../../kit/ui/index.ts'
import { useRoutineEditorData, useRoutineFormFields } from '../routineStoreHooks.ts'
import { EditorSection, type SharedEditorProps } from '../EditorSection.tsx'
import { hasConnectedIntegration } from '../hasConnectedIntegration.ts'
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

/**
 * Appears only for a destination that was selected before its service was disconnected, because an
 * unselected one is hidden altogether.
 */
const DISCONNECTED_DESTINATION_HINT = 'Disconnected — will be skipped until reconnected'

/**
 * Lets the user choose where the results of a routine are sent, in addition to the chat. The values
 * of `assistantFieldName` are agreed with the service, even if they say little.
 */
export function OutputDestinationsSection({ routineStore, personaName }: SharedEditorProps) {
  // Has to run before the early return for comparisons, so that the hook is called on every
  // render.
  const { visibility, routine_mode } = useRoutineFormFields(
    routineStore,
    'visibility',
    'routine_mode',
  )
  const title = `Where should ${personaName} send results?`
  // Comparisons get only a hint, without any checkbox, so the output settings in the form can't be
  // changed from here in this mode.
  if (routine_mode === 'compare')
    return (
      <EditorSection title={title}>
        <HintText>You can set this after you create the routine.</HintText>
      </EditorSection>
    )
  // Team routines get a different email label and no reminder option. Every visibility other than
  // "team" is treated as personal.
  const isTeam = visibility === 'team'
  // Google Drive is a key in destinations.ts but has no option here. It is marked as obsolete
  // there, and the save request leaves it out of the selected destinations.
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
        routineStore={routineStore}
        name="email"
        label={isTeam ? 'Email it to the team' : 'Email it to me'}
      >
        <EmailDestinationFields routineStore={routineStore} isTeam={isTeam} />
      </DestinationOption>
      {!isTeam && (
        <DestinationOption routineStore={routineStore} name="reminder" label="Add as a reminder" />
      )}
      <DestinationOption
        routineStore={routineStore}
        name="slack"
        label="Post to Slack"
        needsConnection
      >
        <SlackDestinationFields routineStore={routineStore} personaName={personaName} />
      </DestinationOption>
      <DestinationOption
        routineStore={routineStore}
        name="jira"
        label="Create a Jira ticket"
        needsConnection
      >
        <JiraDestinationFields routineStore={routineStore} />
      </DestinationOption>
      <DestinationOption
        routineStore={routineStore}
        name="github"
        label="Create a GitHub issue"
        needsConnection
      >
        <GitHubDestinationFields routineStore={routineStore} />
      </DestinationOption>
      <DestinationOption
        routineStore={routineStore}
        name="onedrive"
        label="Save to OneDrive"
        needsConnection
      >
        <OneDriveDestinationFields routineStore={routineStore} />
      </DestinationOption>
      <DestinationOption
        routineStore={routineStore}
        name="hubspot"
        label="Add HubSpot note"
        needsConnection
      >
        <HubSpotDestinationFields routineStore={routineStore} />
      </DestinationOption>
      <DestinationOption
        routineStore={routineStore}
        name="jobnimbus"
        label="Create a JobNimbus task"
        needsConnection
      >
        <JobNimbusDestinationFields routineStore={routineStore} />
      </DestinationOption>
      <DestinationOption
        routineStore={routineStore}
        name="zoho"
        label="Create a Zoho task"
        needsConnection
      >
        <ZohoDestinationFields routineStore={routineStore} />
      </DestinationOption>
    </EditorSection>
  )
}

interface DestinationOptionProps extends Pick<SharedEditorProps, 'routineStore'> {
  name: DestinationKey
  label: string
  /**
   * Whether the destination is an external service that has to be connected. Its checkbox is then
   * only shown if the service is connected, or if the destination was already selected.
   */
  needsConnection?: boolean
  /**
   * Left out for a destination without editable settings, such as the reminder. No grid is
   * rendered then.
   */
  children?: ReactNode
}

/** A checkbox that selects a destination, and the settings of the destination below it. */
function DestinationOption(props: DestinationOptionProps) {
  const { routineStore, name, label, needsConnection = false, children } = props
  // All hooks are called before the return of null below, because a connection or selection that
  // changes between renders must not change the number of hooks.
  const { output } = useRoutineFormFields(routineStore, 'output')
  const editorData = useRoutineEditorData(routineStore)
  const { enabled } = output[name]
  // Destinations that need no connection, such as email, count as connected without looking at the
  // integrations.
  const isConnected = !needsConnection || hasConnectedIntegration(editorData?.integrations, name)
  // Of the four combinations, only "disconnected and not selected" hides the option. "Disconnected
  // and selected" keeps a checked but disabled box with the hint, so the user can see the earlier
  // choice.
  if (!isConnected && !enabled) return null
  // The settings need both conditions. While they are left out, React doesn't render the children,
  // so their hooks don't run either.
  return (
    <div>
      <CheckboxField
        label={label}
        help={isConnected ? undefined : DISCONNECTED_DESTINATION_HINT}
        assistantFieldName="checked"
        disabled={!isConnected}
        value={enabled}
        onChange={(isOn) =>
          routineStore.changeForm((form) => ({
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
