import { once } from '../requests.ts'
import type { PhoneAgentState } from '../settings.ts'

const RUNNING_STATES = new Set(['pending', 'allocating', 'uncertain', 'allocated', 'abandoning'])

/**
 * State of the assistant's phone number, and whether the number has changed since the settings were
 * opened.
 */
export interface SeenNumber {
  /** The assistant's last known phone number. It's kept if the service no longer returns one. */
  number: string
  state: string
  /** Whether a setup was started that the service doesn't report yet. */
  isStarted: boolean
  /** Whether the number has changed since the settings were opened. */
  isNew: boolean
}

export const getPhoneNumberSetupSnapshot = ({
  number,
  setup_state,
}: PhoneAgentState): SeenNumber => ({
  number,
  state: setup_state,
  isStarted: false,
  isNew: false,
})

/**
 * Returns the state of the assistant's phone number according to the latest settings, or
 * `previousSnapshot` itself if nothing has changed.
 */
export function getUpdatedPhoneNumberSnapshot(
  previousSnapshot: SeenNumber,
  agent: PhoneAgentState,
): SeenNumber {
  const { number, state } = getPhoneNumberSetupSnapshot(agent)
  const isNew = number !== '' && number !== previousSnapshot.number
  if (!isNew && state === previousSnapshot.state) return previousSnapshot
  return {
    number: number || previousSnapshot.number,
    state,
    isStarted: false,
    isNew: isNew || previousSnapshot.isNew,
  }
}

/**
 * Returns messages about the setup of the assistant's phone number, and whether the setup is still
 * running.
 */
export function getPhoneNumberSetupStatus(
  agent: PhoneAgentState,
  { isStarted, isNew }: SeenNumber,
) {
  const { setup_state: state, setup_message: message } = agent
  const isRunning = isStarted || RUNNING_STATES.has(state)
  const isEnding = state === 'cleanup'
  const messages = isRunning
    ? [message || (agent.number ? REPLACING_MESSAGE : FIRST_NUMBER_MESSAGE)]
    : [isEnding && FINISHING_MESSAGE, isNew && !isEnding && READY_MESSAGE, message]
  return {
    messages: messages.flatMap((text) => text || []),
    isBusy: isRunning || isEnding,
  }
}

const REPLACING_MESSAGE =
  'Setting up your replacement number. Your current number stays in place until it is ready.'
const FIRST_NUMBER_MESSAGE =
  'Setting up your Phone Agent number. This usually takes a minute; availability can take longer.'
const FINISHING_MESSAGE = 'Your new number is ready. Finishing the number change.'
const READY_MESSAGE = 'Your new number is ready. Update any call forwarding and published listings.'

export const parseAreaCode = (input: string): string => input.replaceAll(/\D/g, '').slice(0, 3)

export const isAreaCode = (text: string): boolean => /^[2-9]\d{2}$/.test(text)

export const startPhoneNumberSetup = (areaCode: string, { number }: PhoneAgentState) =>
  once.create('/api/service-requests/phone-number', {
    json: { area_code: areaCode, current_number: number || null, confirm: true },
    errorMessageSources: ['error', 'message'],
    fallbackMessage: 'Could not start number setup. Please try again.',
  })
