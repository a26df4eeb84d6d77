import { useActionRunner, useRunWithAlertAfterLeaving } from '../../../kit/data/index.ts'
import { Button, HelpTrigger, Notice, ToggleRow, Toolbar, useToast } from '../../../kit/ui/index.ts'
import { useCallAvailability } from './useCallAvailability.ts'

interface CallAvailabilitySettingsProps {
  /** Opens the settings in which the user enters why and for how long they are away. */
  onSettings?: (() => void) | undefined
  /** State of the email assistant, which the profile panel keeps and saves. */
  emailEnabled?: boolean
  emailActive?: boolean
  emailBusy?: boolean
  emailDirty?: boolean
  onEmailChange?: ((active: boolean) => void) | undefined
}

/**
 * Switches for whether calls are transferred to the user, and whether the assistant answers their
 * email.
 */
export function CallAvailabilitySettings(props: CallAvailabilitySettingsProps) {
  const {
    onSettings,
    emailEnabled = false,
    emailActive = false,
    emailBusy = false,
    emailDirty = false,
    onEmailChange,
  } = props
  const { load, availability, setAway } = useCallAvailability({ pollsForChanges: true })
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const toast = useToast(4000)
  const error = action.error ?? load.error
  function getAvailabilityText() {
    if (!availability) return load.loading && 'Loading…'
    return availability.installed ? getYesOrNo(!availability.away) : 'Setup required'
  }
  return (
    <section aria-label="Assistant Settings" aria-busy={action.busy}>
      <Toolbar data-qv-section-heading="">
        <h3>Assistant Settings</h3>
        <HelpTrigger variant="assistant-help" title="Assistant Settings">
          <p>
            “Available for calls?” Yes means you can receive live transfers within your
            administrator’s hours and permissions. Choose No for Quorvin to take messages and queue
            email, push and bell notifications for you. This phone setting saves immediately.
          </p>
          <p>
            “Answer my email?” uses your existing Email Assistant settings. Save email changes with
            Save Email Settings. Use Settings to choose the reason and duration and review the inbox
            and transfer number.
          </p>
          <p>
            Your direct number is private routing information. Quorvin does not read it to callers.
            In chat, you can say “I’m away, take messages for my calls” or “I’m available for calls
            again.”
          </p>
        </HelpTrigger>
        {onSettings && (
          <Button size="small" tone="quiet" icon="settings" onClick={onSettings}>
            Settings
          </Button>
        )}
      </Toolbar>
      <ToggleRow
        label="Available for calls?"
        help={getAvailabilityText()}
        value={availability !== undefined && !availability.away}
        disabled={!availability?.installed || action.busy}
        onChange={(isAvailable) =>
          void action.run('save', async () => {
            await runWithAlert('Call availability', () => setAway(!isAvailable))
            toast('Saved')
          })
        }
      />
      <ToggleRow
        label="Answer my email?"
        assistantFieldName="checked"
        help={emailEnabled && (emailDirty ? 'Email change pending save' : getYesOrNo(emailActive))}
        value={emailEnabled && emailActive}
        disabled={!emailEnabled || emailBusy || !onEmailChange}
        onChange={(isActive) => onEmailChange?.(isActive)}
      />
      {error && (
        <Notice
          tone="error"
          retryLabel="Refresh status"
          retrying={load.refreshing}
          onRetry={() => {
            action.clearError()
            void load.reload()
          }}
        >
          {error}
        </Notice>
      )}
    </section>
  )
}

const getYesOrNo = (isOn: boolean) => (isOn ? 'Yes' : 'No')
