import { useState } from 'react'
import { useForm, usePoll } from '../../../kit/data/index.ts'
import { Button, CheckboxField, EditForm, Notice, TextField } from '../../../kit/ui/index.ts'
import type { PhoneAgentState } from '../settings.ts'
import type { Settings } from '../useServiceRequestSettings.ts'
import {
  getInitialSetupProgress,
  getPhoneNumberSetupStatus,
  getUpdatedSetupProgress,
  isAreaCode,
  parseAreaCode,
  startPhoneNumberSetup,
} from './numberSetup.ts'

interface NumberSetupProps {
  agent: PhoneAgentState
  settings: Settings
}

/** Gets a phone number for the assistant, or replaces the current one. */
export function PhoneNumberSetup({ agent, settings }: NumberSetupProps) {
  /** The area code that the user had entered when they last canceled the form. */
  const [areaCode, setAreaCode] = useState('')
  const [isOpen, setOpen] = useState(false)
  const { messages, isSettingUp, markAsStarted } = useSetupProgress(agent, () => setOpen(false))
  usePoll(settings.refresh, { everyMs: 5000, enabled: isSettingUp })

  return (
    <>
      {messages.map((text) => (
        <Notice key={text}>{text}</Notice>
      ))}
      {agent.can_change && !isOpen && (
        <div>
          <Button size="small" disabled={isSettingUp} onClick={() => setOpen(true)}>
            {agent.number ? 'Change phone number' : 'Choose an area code'}
          </Button>
        </div>
      )}
      {agent.can_change && isOpen && (
        <PhoneNumberSetupForm
          agent={agent}
          isSettingUp={isSettingUp}
          areaCode={areaCode}
          onFailed={settings.refresh}
          onStarted={() => {
            markAsStarted()
            setOpen(false)
            void settings.refresh().catch(() => {})
          }}
          onClose={(input) => {
            setAreaCode(input)
            setOpen(false)
          }}
        />
      )}
    </>
  )
}

/**
 * Follows the setup of a phone number, which the service runs in the background. `agent` contains
 * the latest reported state.
 */
function useSetupProgress(agent: PhoneAgentState, onNumberChanged: () => void) {
  const [previousProgress, setProgress] = useState(() => getInitialSetupProgress(agent))
  // Contains what `agent` reports now. This is `previousProgress` itself if nothing has changed.
  const progress = getUpdatedSetupProgress(previousProgress, agent)
  // Update the state during the render instead of in an effect, so that the form closes as soon as
  // the new number appears.
  if (progress !== previousProgress) {
    setProgress(progress)
    if (progress.number !== previousProgress.number) onNumberChanged()
  }
  return {
    ...getPhoneNumberSetupStatus(agent, progress),
    /** Call this when the user has started a setup, because the service may not report it yet. */
    markAsStarted: () => setProgress({ ...progress, isStarting: true, hasNewNumber: false }),
  }
}

interface AreaCodeFormProps {
  agent: PhoneAgentState
  /**
   * Whether the service is already setting up a number, for example after a request whose response
   * was lost.
   */
  isSettingUp: boolean
  /** Initial value of the area code field. */
  areaCode: string
  onFailed: () => Promise<unknown>
  onStarted: () => void
  onClose: (areaCode: string) => void
}

function PhoneNumberSetupForm({
  agent,
  isSettingUp,
  areaCode,
  onFailed,
  onStarted,
  onClose,
}: AreaCodeFormProps) {
  const form = useForm(
    { areaCode, isConfirmed: false },
    async (values) => {
      try {
        await startPhoneNumberSetup(values.areaCode, agent)
      } catch (failure) {
        // The service may have started the setup despite the error, so reload its state.
        void onFailed().catch(() => {})
        throw failure
      }
      onStarted()
      return values
    },
    { createsRecord: true },
  )
  const { values } = form
  const submitLabel = agent.number ? 'Confirm number change' : 'Set up number'
  return (
    <EditForm
      form={form}
      label="Phone number"
      columns={1}
      saveLabel={form.saving ? 'Starting…' : submitLabel}
      canSave={!isSettingUp && values.isConfirmed && isAreaCode(values.areaCode)}
      onCancel={() => onClose(values.areaCode)}
    >
      <TextField
        label="Preferred US area code"
        help="Availability varies by area. If this area is unavailable, you can choose another."
        inputMode="numeric"
        autoComplete="off"
        placeholder="e.g. 971"
        autoFocus
        {...form.field('areaCode')}
        onChange={(text) => form.change({ areaCode: parseAreaCode(text), isConfirmed: false })}
      />
      <CheckboxField
        label={
          agent.number
            ? 'I understand my current number will stop working after the change. I will update call forwarding and anywhere it is published.'
            : 'Use an available number in this area for my Phone Agent.'
        }
        {...form.field('isConfirmed')}
      />
    </EditForm>
  )
}
