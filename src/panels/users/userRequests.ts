import { createHttpClient } from '../../lib/http.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { parseNumericId, toObjectOrEmpty, toTextOrEmpty, type Fields } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { mergeToolChanges, type ToolChoices } from '../../lib/toolMenu.ts'
import { path } from '../../lib/urls.ts'
import { canSaveToolMenu, saveToolMenu } from '../tool-menu/index.ts'
import {
  getNewUserRequestBody,
  getSavedUserForm,
  getUserUpdateRequestBody,
  readUserEditorData,
  removePermissionsInvalidForRole,
  type UserEditorData,
  type UserForm,
} from './userForm.ts'

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Save failed',
})
const idempotentRequest = createIdempotentClient(request)
const isSuccess = (body: Fields) => body['success'] === true

/**
 * Whether a record is a saved user. Every one has an email address, because users sign in with it.
 */
export const isUserWithEmail = (user: unknown) =>
  toTextOrEmpty(toObjectOrEmpty(user)['email']) !== ''

export const loadUserEditorData = (userId: number | null, signal?: AbortSignal) =>
  request(userId === null ? '/admin/users/create' : path`/admin/users/${userId}/edit`, {
    signal,
    read: readUserEditorData,
    // Reject a response without the user's data. A save sends the whole record, so it would erase
    // that data.
    isSuccess: (body) => userId === null || isUserWithEmail(body['user']),
    fallbackMessage: 'Failed to load form',
  })

/** Creates a user and returns their ID. */
export async function createUser(form: UserForm, data: UserEditorData): Promise<number> {
  const { id } = await idempotentRequest.create('/admin/users/create', {
    json: getNewUserRequestBody(form, data.permissions),
    isSuccess,
  })
  const userId = parseNumericId(id)
  if (userId === null)
    throw new Error('The user was created. Open their profile from the User Manager.')
  return userId
}

/**
 * Applies only the changed fields to the latest record, because users can also edit their data in
 * their own profile.
 */
export async function saveUser(
  userId: number,
  changed: Partial<UserForm>,
  previousForm: UserForm,
): Promise<void> {
  const { tools: changedTools = {}, ...changedFields } = changed
  const latestData = await loadUserEditorData(userId)
  const form = removePermissionsInvalidForRole(
    { ...getSavedUserForm(latestData), ...changedFields },
    changedFields,
  )
  await request(path`/admin/users/${userId}/edit`, {
    method: 'POST',
    json: getUserUpdateRequestBody(form, latestData.permissions),
    isSuccess,
  })
  if (canSaveToolMenu(latestData.tool_menu))
    await saveToolMenuOfUser(userId, changedTools, previousForm.tools)
}

async function saveToolMenuOfUser(
  userId: number,
  changedTools: ToolChoices,
  previousTools: ToolChoices,
): Promise<void> {
  try {
    // Load the menu again, because saving a new role may have changed the available tools.
    const data = await loadUserEditorData(userId)
    if (!data.tool_menu) throw new Error('Updated menu eligibility could not be loaded.')
    await saveToolMenu(path`/api/tool-menu/users/${userId}`, {
      preferences: mergeToolChanges(data.tool_menu.effective, changedTools, previousTools),
    })
  } catch (failure) {
    throw new Error(
      `User details were saved, but the tool menu was not: ${getErrorMessage(failure) || 'save failed'}`,
      { cause: failure },
    )
  }
}

export type Provider = 'google' | 'microsoft'

export const disconnectEmailProvider = (userId: number, provider: Provider) =>
  request(path`/admin/user/${userId}/disconnect-${provider}`, {
    isWrite: true,
    isSuccess,
    fallbackMessage: 'Disconnect failed',
  })

export const markEmailProviderDisconnected = (
  data: UserEditorData,
  provider: Provider,
): UserEditorData => ({
  ...data,
  email_providers: {
    ...data.email_providers,
    ...(provider === 'google' ? { has_google_token: false } : { has_outlook_token: false }),
  },
})
