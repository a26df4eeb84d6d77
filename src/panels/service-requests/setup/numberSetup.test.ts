import { expect, test } from 'vitest'
import { readPhoneAgent } from '../settings.ts'
import {
  getPhoneNumberSetupStatus,
  getInitialSetupProgress,
  isAreaCode,
  parseAreaCode,
  getUpdatedSetupProgress,
} from './numberSetup.ts'

const OLD = '+15550100400'
const NEW = '+19715550123'

test.each<[string, object[], RegExp[], boolean]>([
  ['nothing while no setup is running', [{ number: OLD }], [], false],
  [
    'setting up the first number',
    [{ setup_state: 'pending' }],
    [/^Setting up your Phone Agent/],
    true,
  ],
  [
    'setting up a replacement',
    [{ number: OLD, setup_state: 'allocating' }],
    [/^Setting up your repl/],
    true,
  ],
  [
    'the text from the service, without repeating it',
    [{ number: OLD, setup_state: 'uncertain', setup_message: 'Looking in Portland.' }],
    [/^Looking in Portland\.$/],
    true,
  ],
  [
    'finishing a number change',
    [{ number: OLD }, { number: NEW, setup_state: 'cleanup' }],
    [/Finishing the number change/],
    true,
  ],
  [
    'a new number is ready',
    [{ number: OLD }, { number: NEW, setup_state: 'cleanup' }, { number: NEW }],
    [/^Your new number is ready. Update/],
    false,
  ],
  ['the first number is ready', [{}, { number: NEW }], [/^Your new number is ready/], false],
  ['nothing after the number was removed', [{ number: OLD }, {}], [], false],
  ['nothing if the old number is restored', [{ number: OLD }, {}, { number: OLD }], [], false],
  [
    'no numbers are available in the area code',
    [
      { number: OLD, setup_state: 'pending' },
      { number: OLD, setup_message: 'None in 212.' },
    ],
    [/^None in 212/],
    false,
  ],
])('message about the phone number setup: %s', (_what, answers, messages, isSettingUp) => {
  const records = answers.map(readPhoneAgent)
  const seen = records.reduce(getUpdatedSetupProgress, getInitialSetupProgress(records[0]!))
  const setup = getPhoneNumberSetupStatus(records.at(-1)!, seen)
  expect(setup).toEqual({
    messages: messages.map((text) => expect.stringMatching(text)),
    isSettingUp,
  })
})

test('a phone number setup counts as running until the service reports its state', () => {
  const agent = readPhoneAgent({ number: OLD })
  const seen = { ...getInitialSetupProgress(agent), isStarting: true }
  expect(getPhoneNumberSetupStatus(agent, getUpdatedSetupProgress(seen, agent)).isSettingUp).toBe(
    true,
  )
  const refused = { ...agent, setup_state: 'refused' }
  expect(
    getPhoneNumberSetupStatus(refused, getUpdatedSetupProgress(seen, refused)).isSettingUp,
  ).toBe(false)
})

test.each([
  ['(971)', '971', true],
  ['2125', '212', true],
  ['011', '011', false],
  ['195', '195', false],
  ['97', '97', false],
])('the input "%s" is read as the area code %s, valid: %s', (input, code, isGood) => {
  expect([parseAreaCode(input), isAreaCode(parseAreaCode(input))]).toEqual([code, isGood])
})
