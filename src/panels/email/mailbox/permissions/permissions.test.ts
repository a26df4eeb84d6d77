/*
 * Checks how the form values derived from saved settings lead to missing consents, missing folders
 * and blocked actions. One parsed settings object serves as the baseline, and each case overrides
 * only the choices or settings that it is about. Nothing is sent to a service, since the tested
 * functions work on plain objects.
 */
import { expect, test } from 'vitest'
import { readSettings, type InboxSettings } from '../mailbox.ts'
import {
  toPermissionChoices,
  isActionBlockedByMicrosoft,
  findMissingPermissionChoices,
  type PermissionChoices,
} from './permissions.ts'

/**
 * The two permission maps differ on purpose: saved_permissions takes precedence, so the form
 * starts with archive on "ask". Together with the valid consent and the saved folder, an unchanged
 * form lacks nothing.
 */
const SETTINGS = readSettings({
  connection_uuid: 'a',
  provider: 'imap',
  permissions: { archive: 'off' },
  saved_permissions: { archive: 'ask' },
  folders: { archive: 'Archive' },
  consent_valid: { archive: true },
})
const getMissingChoices = (
  choices: Partial<PermissionChoices>,
  settings: Partial<InboxSettings> = {},
) => {
  // The choices are derived from the same merged settings that they are compared with, so only the
  // overrides count as changes.
  const all = { ...SETTINGS, ...settings }
  return findMissingPermissionChoices(all, { ...toPermissionChoices(all), ...choices })
}

test.each<[what: string, Partial<PermissionChoices>, consents: string[], folders: string[]]>([
  ['no changes', {}, [], []],
  ['selecting another mode', { 'mode archive': 'automatic' }, ['Archive'], []],
  ['selecting another folder', { 'folder archive': 'Old' }, ['Archive'], []],
  [
    'selecting another folder and accepting the risk',
    { 'folder archive': 'Old', 'accepts archive': true },
    [],
    [],
  ],
  ['letting the assistant ask before it creates tasks', { 'mode task': 'ask' }, [], []],
  [
    'letting the assistant create tasks automatically',
    { 'mode task': 'automatic' },
    ['Create Daily Tasks'],
    [],
  ],
  ['enabling reply drafts without a folder', { 'mode draft': 'ask' }, [], ['Save reply drafts']],
])(
  'the mailbox permissions form asks for missing consents and folders after %s',
  (_, choices, consents, folders) => {
    // For example, the folder "Old" differs from the saved "Archive", so the earlier consent no
    // longer covers archiving.
    expect(getMissingChoices(choices)).toEqual({ consents, folders })
  },
)

test('mailbox permissions: a folder that was never chosen is preset with the suggested folder, if there is one', () => {
  expect(toPermissionChoices(SETTINGS)['folder sent']).toBeUndefined()
  expect(toPermissionChoices(SETTINGS, { sent: 'Sent' })['folder sent']).toBe('Sent')
})

test('mailbox permissions: actions that the inbox doesn’t support need no consent', () => {
  // With "move" supported, the mode "ask" would need consent, because moving mail needs it in
  // every mode except "off".
  expect(
    getMissingChoices({ 'mode move': 'ask' }, { allowed_actions: ['archive'] }).consents,
  ).toEqual([])
})

test('mailbox permissions: actions that change mail are blocked until Microsoft allows them', () => {
  const outlook = { ...SETTINGS, provider: 'outlook' }
  expect(isActionBlockedByMicrosoft(outlook, 'mark_read')).toBe(true)
  expect(isActionBlockedByMicrosoft(outlook, 'task')).toBe(false)
  expect(isActionBlockedByMicrosoft({ ...outlook, can_manage_mailbox: true }, 'mark_read')).toBe(
    false,
  )
  expect(isActionBlockedByMicrosoft(SETTINGS, 'mark_read')).toBe(false)
})
