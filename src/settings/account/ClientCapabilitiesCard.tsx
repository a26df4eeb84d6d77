/*
 * Renders one checkbox for each optional client capability and writes changes to the account form,
 * where they wait to be saved. The checkboxes come from a shared list, so a capability added there
 * appears here without further code.
 */
import { CheckboxField } from '../../kit/ui/index.ts'
import type { AccountSettings } from './accountSettings.ts'
import { CLIENT_CAPABILITIES } from './clientCapabilities.ts'
import { SettingsCard } from './SettingsCard.tsx'
import type { SettingsFormActions } from './useSettingsFormActions.ts'

interface ClientCapabilitiesCardProps {
  /**
   * Only an explicit `true` counts as on; a missing key shows an unchecked box.
   */
  access: AccountSettings['client_tool_access']
  /**
   * Whether Confidential Mode is on. Video generation isn't available in it, so its setting is
   * hidden but kept.
   */
  isConfidential: boolean
  /**
   * Each change copies the form's current map and replaces one key. The copy carries along the
   * value of the hidden video setting, which would be lost if the map were rebuilt from the
   * visible checkboxes.
   */
  formActions: SettingsFormActions
}

export const ClientCapabilitiesCard = ({
  access,
  isConfidential,
  formActions,
}: ClientCapabilitiesCardProps) => (
  <SettingsCard title="Client Capabilities" initiallyOpen>
    <p>
      Control what your clients can do when using Quorvin. By default, clients can schedule
      appointments, request support, ask for quotes, message your team, upload files, and generate
      documents. Toggle additional capabilities below.
    </p>
    <div>
      {CLIENT_CAPABILITIES.filter(({ key }) => !(isConfidential && key === 'video_generation')).map(
        ({ key, label, description }) => (
          <CheckboxField
            key={key}
            className="qv-settings-capability"
            label={label}
            help={description}
            assistantFieldName="checked"
            value={access[key] === true}
            onChange={(isOn) =>
              formActions.change({
                client_tool_access: { ...formActions.getValues().client_tool_access, [key]: isOn },
              })
            }
          />
        ),
      )}
    </div>
    <hr />
    <p>
      <strong>Always available to clients:</strong> Appointments, support requests, quotes,
      complaints, team messaging, file uploads, document generation, reminders, daily tasks, and
      project status inquiries. These cannot be disabled.
    </p>
  </SettingsCard>
)
