import { once } from '../requests.ts'
import type { PhoneAgentState } from '../settings.ts'

const RUNNING = new Set(['pending', 'allocating', 'uncertain', 'allocated', 'abandoning'])

/** What is known about the phone number since the settings were opened. */
export interface SeenNumber {
  /** The last known number. */
  number: string
  state: string
  /** A setup was started, but the service doesn't report it yet. */
  isStarted: boolean
  /** The number has changed since the settings were opened. */
  isNew: boolean
}

export const firstSeen = ({ number, setup_state }: PhoneAgentState): SeenNumber => ({
  number,
  state: setup_state,
  isStarted: false,
  isNew: false,
})

/** Returns the same object if nothing has changed. */
export function seeNumber(seen: SeenNumber, agent: PhoneAgentState): SeenNumber {
  const { number, state } = firstSeen(agent)
  const isNew = number !== '' && number !== seen.number
  if (!isNew && state === seen.state) return seen
  return { number: number || seen.number, state, isStarted: false, isNew: isNew || seen.isNew }
}

/** Returns messages about the setup, and whether it is still running. */
export function describeSetup(agent: PhoneAgentState, { isStarted, isNew }: SeenNumber) {
  const { setup_state: state, setup_message: message } = agent
  const isRunning = isStarted || RUNNING.has(state)
  const isEnding = state === 'cleanup'
  const words = isRunning
    ? [message || (agent.number ? REPLACING : FIRST)]
    : [isEnding && ENDING, isNew && !isEnding && READY, message]
  return {
    words: words.flatMap((text) => text || []),
    isBusy: isRunning || isEnding,
  }
}

const REPLACING =
  'Setting up your replacement number. Your current number stays in place until it is ready.'
const FIRST =
  'Setting up your Phone Agent number. This usually takes a minute; availability can take longer.'
const ENDING = 'Your new number is ready. Finishing the number change.'
const READY = 'Your new number is ready. Update any call forwarding and published listings.'

export const readAreaCode = (typed: string): string => typed.replaceAll(/\D/g, '').slice(0, 3)

export const isAreaCode = (text: string): boolean => /^[2-9]\d{2}$/.test(text)

export const startSetup = (areaCode: string, { number }: PhoneAgentState) =>
  once.add('/api/service-requests/phone-number', {
    json: { area_code: areaCode, current_number: number || null, confirm: true },
    errors: ['error', 'message'],
    fallback: 'Could not start number setup. Please try again.',
  })
