import { idempotentRequest } from '../requests.ts'
import type { PhoneAgentState } from '../settings.ts'

/** The setup is also running in the state "cleanup", but that has a message of its own. */
const RUNNING_STATES = new Set(['pending', 'allocating', 'uncertain', 'allocated', 'abandoning'])

/** How the setup of the assistant's phone number has progressed since the settings were opened. */
export interface SetupProgress {
  /** The last known phone number. It's kept if the service no longer returns one. */
  number: string
  state: string
  /** Whether the user has started a setup that the service doesn't report yet. */
  isStarting: boolean
  /** Whether the number has changed since the settings were opened or a setup was started. */
  hasNewNumber: boolean
}

export const getInitialSetupProgress = ({
  number,
  setup_state,
}: PhoneAgentState): SetupProgress => ({
  number,
  state: setup_state,
  isStarting: false,
  hasNewNumber: false,
})

/** Applies the latest settings. Returns `previous` itself if nothing has changed. */
export function getUpdatedSetupProgress(
  previous: SetupProgress,
  { number, setup_state: state }: PhoneAgentState,
): SetupProgress {
  const hasNumberChanged = number !== '' && number !== previous.number
  if (!hasNumberChanged && state === previous.state) return previous
  return {
    number: number || previous.number,
    state,
    isStarting: false,
    hasNewNumber: hasNumberChanged || previous.hasNewNumber,
  }
}

/**
 * Returns messages about the setup of the assistant's phone number, and whether the setup is still
 * running.
 */
export function getPhoneNumberSetupStatus(
  { number, setup_state: state, setup_message: serviceMessage }: PhoneAgentState,
  { isStarting, hasNewNumber }: SetupProgress,
): { messages: string[]; isSettingUp: boolean } {
  if (isStarting || RUNNING_STATES.has(state)) {
    const defaultMessage = number ? REPLACING_MESSAGE : FIRST_NUMBER_MESSAGE
    return { messages: [serviceMessage || defaultMessage], isSettingUp: true }
  }
  const serviceMessages = serviceMessage ? [serviceMessage] : []
  if (state === 'cleanup')
    return { messages: [FINISHING_MESSAGE, ...serviceMessages], isSettingUp: true }
  return {
    messages: hasNewNumber ? [READY_MESSAGE, ...serviceMessages] : serviceMessages,
    isSettingUp: false,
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
  idempotentRequest.create('/api/service-requests/phone-number', {
    json: { area_code: areaCode, current_number: number || null, confirm: true },
    errorMessageSources: ['error', 'message'],
    fallbackMessage: 'Could not start number setup. Please try again.',
  })
