import { expect, test } from 'vitest'
import { readSettings, type InboxSettings } from '../mailbox.ts'
import { choicesOf, isBlocked, missingIn, type PermissionChoices } from './permissions.ts'

const SETTINGS = readSettings({
  connection_uuid: 'a',
  provider: 'imap',
  permissions: { archive: 'off' },
  saved_permissions: { archive: 'ask' },
  folders: { archive: 'Archive' },
  consent_valid: { archive: true },
})
const missing = (choices: Partial<PermissionChoices>, settings: Partial<InboxSettings> = {}) => {
  const all = { ...SETTINGS, ...settings }
  return missingIn(all, { ...choicesOf(all), ...choices })
}

test.each<[what: string, Partial<PermissionChoices>, consents: string[], folders: string[]]>([
  ['what was agreed to', {}, [], []],
  ['another mode', { 'mode archive': 'automatic' }, ['Archive'], []],
  ['another folder', { 'folder archive': 'Old' }, ['Archive'], []],
  ['a new agreement', { 'folder archive': 'Old', 'accepts archive': true }, [], []],
  ['a task after a question', { 'mode task': 'ask' }, [], []],
  ['a task without one', { 'mode task': 'automatic' }, ['Create Daily Tasks'], []],
  ['no folder', { 'mode draft': 'ask' }, [], ['Save reply drafts']],
])('%s', (_, choices, consents, folders) => {
  expect(missing(choices)).toEqual({ consents, folders })
})

test('a folder that nobody has chosen isn’t said to be none', () => {
  expect(choicesOf(SETTINGS)['folder sent']).toBeUndefined()
  expect(choicesOf(SETTINGS, { sent: 'Sent' })['folder sent']).toBe('Sent')
})

test('what an inbox doesn’t offer holds up nothing', () => {
  expect(missing({ 'mode move': 'ask' }, { allowed_actions: ['archive'] }).consents).toEqual([])
})

test('Microsoft’s consent is asked for what changes mail', () => {
  const outlook = { ...SETTINGS, provider: 'outlook' }
  expect(isBlocked(outlook, 'mark_read')).toBe(true)
  expect(isBlocked(outlook, 'task')).toBe(false)
  expect(isBlocked({ ...outlook, can_manage_mailbox: true }, 'mark_read')).toBe(false)
  expect(isBlocked(SETTINGS, 'mark_read')).toBe(false)
})
