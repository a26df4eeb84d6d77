import { expect, test } from 'vitest'
import { getPhoneLinkWithExtension, getPhoneLink } from './phone.ts'

test.each([
  ['+1 (555) 010-0135', '+15550100135'],
  ['+44 (0)20 7946 0958', '+442079460958'],
  ['Tel.: 0049 (0) 30 1234567', '0049301234567'],
  ['(+49) (0)30 / 1234567', '+49301234567'],
  ['+39 (0)6 1234567', '+39061234567'],
  ['(0)30 1234567', '0301234567'],
  ['(555) 010-0112 ext. 12', '5550100112'],
  ['555.010.0112x12', '5550100112'],
  ['(555) 010-0112 #12', '5550100112'],
  ['24h: 555-0112', '5550112'],
  ['030 / 1234567', '0301234567'],
  ['030 1234567 / 0171 7654321', '0301234567'],
  ['030 / 1234567 / 0171 / 7654321', '0301234567'],
  ['030 1234567\n0171 7654321', '0301234567'],
  ['030 1234567 или 0171 7654321', '0301234567'],
  ['1-800-ROOFING', '18007663464'],
  ['٠٥٥ ١٢٣ ٤٥٦٧', '0551234567'],
  ['Ext. 12', '12'],
])('the phone number "%s" dials %s', (written, number) => {
  expect([getPhoneLink(written), getPhoneLinkWithExtension(written)]).toEqual([
    `tel:${number}`,
    `tel:${number}`,
  ])
})

test('`getPhoneLink` leaves out an extension that follows a pause, and `getPhoneLinkWithExtension` includes it', () => {
  const written = '(555) 010-0112,,12#'
  expect([getPhoneLink(written), getPhoneLinkWithExtension(written)]).toEqual([
    'tel:5550100112',
    'tel:5550100112,,12',
  ])
})
