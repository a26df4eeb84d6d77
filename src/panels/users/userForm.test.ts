import { expect, test } from 'vitest'
import {
  getUserUpdateRequestBody,
  getNewUserForm,
  getNewUserRequestBody,
  getSavedUserForm,
  getFinancePermissionChanges,
  getFormChangesForRole,
  type UserEditorData,
} from './userForm.ts'

const permissions = {
  viewer_can_assign_finance: true,
  viewer_is_account_owner: true,
  editing_owner: false,
  editing_finance_can_view: false,
  editing_finance_can_manage_connections: false,
}
const createEditorData = (user: object, userPermissions = permissions) =>
  ({
    user,
    permissions: userPermissions,
    jira_project_keys: ['A'],
    tool_menu: null,
  }) as unknown as UserEditorData

test.each([
  ['a client', { role: 'client' }, { jira_projects: ['A'] }, ['workflow_catch_all', 'password']],
  [
    'staff',
    { role: 'staff' },
    { workflow_catch_all: 1, workflow_voicemail_alerts: 0 },
    ['jira_projects', 'memory_manager_access'],
  ],
  [
    'an admin',
    { role: 'admin', years_experience: 0, imap_port: null },
    { memory_manager_access: 1, years_experience: 0, imap_port: 993 },
    ['jira_projects'],
  ],
])('saving %s only sends the fields for their role', (_who, user, expected, missing) => {
  const body = getUserUpdateRequestBody(getSavedUserForm(createEditorData(user)), permissions)
  expect(body).toMatchObject(expected)
  for (const name of missing) expect(body).not.toHaveProperty(name)
})

test('the account owner keeps all finance permissions, whatever the form contains', () => {
  const owner = { ...permissions, editing_owner: true }
  const form = {
    ...getSavedUserForm(createEditorData({ role: 'admin' }, owner)),
    finance_viewer_access: false,
  }
  expect(getUserUpdateRequestBody(form, owner)).toMatchObject({
    finance_viewer_access: 1,
    finance_connection_admin_access: 1,
  })
})

test('emptied user fields are sent as null, and new users get no finance permissions', () => {
  const body = getNewUserRequestBody(
    { ...getNewUserForm(createEditorData({})), imap_port: '' },
    permissions,
  )
  expect(body).toMatchObject({ imap_port: null, company_id: null, finance_viewer_access: 0 })
  expect(body).not.toHaveProperty('workflow_morning_briefing')
})

test('finance permissions depend on the user’s role and on each other', () => {
  const form = {
    ...getSavedUserForm(createEditorData({ role: 'admin' })),
    finance_viewer_access: true,
    finance_connection_admin_access: true,
  }
  expect(getFormChangesForRole(form, 'staff')).toMatchObject({
    finance_viewer_access: true,
    finance_connection_admin_access: false,
  })
  expect(getFormChangesForRole(form, 'client')).toMatchObject({ finance_viewer_access: false })
  expect(getFinancePermissionChanges('viewer', false)).toMatchObject({
    finance_connection_admin_access: false,
  })
  expect(getFinancePermissionChanges('connections', true)).toMatchObject({
    finance_viewer_access: true,
  })
})
