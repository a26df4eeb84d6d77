import { expect, test } from 'vitest'
import { readSettings, type InboxSettings } from '../mailbox.ts'
import { getInitialChoices, isBlocked, findMissing, type PermissionChoices } from './permissions.ts'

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
  return findMissing(all, { ...getInitialChoices(all), ...choices })
}

test.each<[what: string, Partial<PermissionChoices>, consents: string[], folders: string[]]>([
  ['what was agreed to', {}, [], []],
  ['another mode', { 'mode archive': 'automatic' }, ['Archive'], []],
  ['another folder', { 'folder archive': 'Old' }, ['Archive'], []],
  ['a new agreement', { 'folder archive': 'Old', 'accepts archive': true }, [], []],
  ['a task after a question', { 'mode task': 'ask' }, [], []],
  ['a task without one', { 'mode task': 'automatic' }, ['Create Daily Tasks'], []],
  ['no folder', { 'mode draft': 'ask' }, [], ['Save reply drafts']],
])('missing consents and folders: %s', (_, choices, consents, folders) => {
  expect(missing(choices)).toEqual({ consents, folders })
})

test('a folder that was never chosen isn’t saved as empty', () => {
  expect(getInitialChoices(SETTINGS)['folder sent']).toBeUndefined()
  expect(getInitialChoices(SETTINGS, { sent: 'Sent' })['folder sent']).toBe('Sent')
})

test('actions that an inbox doesn’t support need no consent', () => {
  expect(missing({ 'mode move': 'ask' }, { allowed_actions: ['archive'] }).consents).toEqual([])
})

test('actions that change mail need Microsoft’s permission', () => {
  const outlook = { ...SETTINGS, provider: 'outlook' }
  expect(isBlocked(outlook, 'mark_read')).toBe(true)
  expect(isBlocked(outlook, 'task')).toBe(false)
  expect(isBlocked({ ...outlook, can_manage_mailbox: true }, 'mark_read')).toBe(false)
  expect(isBlocked(SETTINGS, 'mark_read')).toBe(false)
})
