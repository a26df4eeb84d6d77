import type { PanelHost } from '../../kit/panels/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { readPersonaProfile } from '../../lib/persona.ts'
import { record } from '../../lib/read.ts'
import { readToolMenu, type ToolChoices } from '../../lib/toolMenu.ts'
import { reloadThemeStyleSheet, type AccountSettings } from '../../settings/index.ts'
import { loadStartingModels } from './load.ts'
import type { OnboardingProgressEvent } from './progress.ts'

const request = createHttpClient({ fallback: 'Your setup choice could not be saved.' })
const timeoutMs = 20_000

const readSaved = record({ persona_profile: readPersonaProfile })

/**
 * Saves a setting for the whole account. Only the owner can change these, so nothing is sent for
 * other users.
 */
export async function saveAccountChoice(
  host: PanelHost,
  isOwner: boolean | undefined,
  json: Partial<AccountSettings>,
): Promise<void> {
  if (isOwner === undefined)
    throw new Error(
      'Account setup is temporarily unavailable. Finish later and try again after refreshing the page.',
    )
  if (!isOwner) return
  const { persona_profile: personaProfile } = await request('/api/account-settings', {
    ...getDefaultErrorMessageOptions('Your setup choice could not be saved.'),
    method: 'PUT',
    json,
    timeoutMs,
    read: readSaved,
  })
  if (!json.persona || !personaProfile) return
  host.changeSession({ personaProfile, persona: personaProfile.key || json.persona })
}

/** Applies the account's saved theme to this page. Errors are ignored. */
export const applySavedTheme = () => reloadThemeStyleSheet().catch(() => {})

const readMenu = record({ menu: readToolMenu })

export async function saveToolChoices(host: PanelHost, preferences: ToolChoices) {
  const { menu } = await request('/api/tool-menu', {
    ...getDefaultErrorMessageOptions('Your tool choices could not be saved.'),
    method: 'PUT',
    json: { preferences },
    timeoutMs,
    isSuccess: (body) => body['menu'],
    read: readMenu,
  })
  host.changeMenus({ toolMenu: menu })
  emitAppEvent('quorvin:dashboard-preferences-updated')
  return menu
}

export async function saveDashboardChoice(template: string): Promise<void> {
  if (!template) throw new Error('Choose a starting Dashboard to launch Quorvin.')
  await request('/api/dashboard/preferences', {
    ...getDefaultErrorMessageOptions('Your Dashboard choice could not be saved.'),
    method: 'PUT',
    json: { quick_template: template },
    timeoutMs,
  })
  emitAppEvent('quorvin:dashboard-preferences-updated')
}

/**
 * Saves the AI model that the user has selected if it is still available. Also returns the models
 * that are available now.
 */
export async function saveStartingModel(host: PanelHost, model: string) {
  const fresh = await loadStartingModels()
  if (!fresh.models.some(({ id }) => id === model)) return { fresh, isSaved: false }
  await request('/api/user/preference', {
    ...getDefaultErrorMessageOptions('Your starting model could not be saved. Please try again.'),
    method: 'POST',
    json: { field: 'preferred_model', value: model },
    timeoutMs,
    isSuccess: (body) => body['success'] === true,
  })
  host.chooseModel(model)
  return { fresh, isSaved: true }
}

export const sendOnboardingProgress = (json: OnboardingProgressEvent) =>
  request('/api/getting-started/onboarding', {
    method: 'POST',
    json,
    // Use a short timeout, because users who leave the setup wait for this request.
    timeoutMs: 8000,
    isSuccess: (body) => body['success'] === true,
  })
