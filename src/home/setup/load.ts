import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { readPersonaProfile } from '../../lib/persona.ts'
import {
  flag,
  isObjectWithFields,
  list,
  optional,
  number,
  object,
  text,
  textId,
} from '../../lib/read.ts'
import { readToolMenu } from '../../lib/toolMenu.ts'
import {
  DEFAULT_PERSONA,
  findPersona,
  readAccountSettings,
  readSettingsLists,
} from '../../settings/index.ts'

const request = createHttpClient({ fallbackMessage: 'Your setup choice could not be saved.' })

/**
 * Timeout for loading the setup's data. If a request takes longer, the setup continues without its
 * data.
 */
const LOAD_OPTIONS = { timeoutMs: 15_000 }

const readAccount = object({
  is_owner: flag,
  persona_profile: readPersonaProfile,
  /** The account's settings. The service only sends them to the account's owner. */
  settings: (value: unknown) => (isObjectWithFields(value) ? value : {}),
})

/** Loads the settings of the whole account. */
export async function loadAccountForSetup(signal: AbortSignal) {
  const response = await request('/api/account-settings', {
    ...getDefaultErrorMessageOptions('Account setup is unavailable.'),
    ...LOAD_OPTIONS,
    signal,
  })
  const { is_owner: isOwner, persona_profile: profile, settings } = readAccount(response)
  const savedSettings = readAccountSettings(settings)
  const savedPersona = savedSettings.persona || profile?.key || DEFAULT_PERSONA
  const hasCustomPersona =
    savedPersona === 'custom' && isCustomPersonaConfigured(response['persona_profile'])
  return {
    isOwner,
    personaName: profile?.name || 'Quorvin',
    /** The persona that is selected at first. */
    persona: hasCustomPersona ? 'custom' : (findPersona(savedPersona)?.id ?? DEFAULT_PERSONA),
    hasCustomPersona,
    settings: savedSettings,
    themeDefaults: readSettingsLists(response),
  }
}

/**
 * Needs the profile as the service has sent it, because `readPersonaProfile` doesn't read
 * `configured`. The service only sends this field for the custom persona, once the user has created
 * one.
 */
const isCustomPersonaConfigured = (profile: unknown): boolean =>
  isObjectWithFields(profile) && profile['configured'] === true

export type SetupAccount = Awaited<ReturnType<typeof loadAccountForSetup>>

const readPreferences = object({
  preferences: object({
    quick_templates: list(object({ key: textId, label: text, description: text })),
    active_template_key: text,
  }),
})

export async function loadDashboardTemplates(signal: AbortSignal) {
  const { preferences } = await request('/api/dashboard/workspace', {
    ...getDefaultErrorMessageOptions('Dashboard choices are unavailable.'),
    ...LOAD_OPTIONS,
    signal,
    query: { _: Date.now() },
    read: readPreferences,
  })
  const { quick_templates: templates, active_template_key: activeKey } = preferences
  const initialTemplate = templates.find(({ key }) => key === activeKey) ?? templates[0]
  return { templates, template: initialTemplate?.key ?? '' }
}

export const loadToolMenu = (signal: AbortSignal) =>
  request('/api/tool-menu', {
    ...getDefaultErrorMessageOptions(
      'Tool choices could not be loaded. You can keep your current menu and customize it later.',
    ),
    errorMessageSources: [],
    ...LOAD_OPTIONS,
    signal,
    isSuccess: (body) => Array.isArray(body['groups']),
    read: readToolMenu,
  })

const readProgress = object({
  onboarding: object({ status: text, current_step: optional(number) }),
})

/**
 * Returns the ID of the setup step at which the user stopped, possibly on another device. Null if
 * the setup isn't in progress or the request fails.
 */
export async function loadSavedOnboardingStep(signal: AbortSignal): Promise<number | null> {
  try {
    const { onboarding } = await request('/api/getting-started', {
      ...LOAD_OPTIONS,
      signal,
      read: readProgress,
    })
    const { status, current_step: step } = onboarding
    return ['in_progress', 'paused'].includes(status) ? step : null
  } catch {
    return null
  }
}

const readModels = object({
  models: list(object({ id: textId, label: text, group: text })),
  default: text,
  phi_mode_message: text,
  confidential_mode_message: text,
})

export type StartingModel = { id: string; label: string; group: string }

const GROUPS = ['speed', 'thinking', 'premium']

export const filterStartingModels = (models: readonly StartingModel[]) =>
  models.filter(({ label, group }) => label !== '' && GROUPS.includes(group))

/**
 * Returns the ID of the AI model to preselect in the setup: the account's default, or else the
 * first fast model.
 */
export function pickStartingModel(
  models: readonly StartingModel[],
  defaultModelId: string,
): string {
  const model =
    models.find(({ id }) => id === defaultModelId) ??
    models.find(({ group }) => group === 'speed') ??
    models[0]
  return model?.id ?? ''
}

export async function loadStartingModels(signal?: AbortSignal) {
  const response = await request('/api/models/available', {
    ...getDefaultErrorMessageOptions('Your model choices could not be loaded. Please try again.'),
    errorMessageSources: [],
    ...LOAD_OPTIONS,
    signal,
    cache: 'no-store',
    isSuccess: (body) => Array.isArray(body['models']),
    read: readModels,
  })
  const models = filterStartingModels(response.models)
  if (models.length === 0)
    throw new Error('No eligible models are available. Please try again or finish setup later.')
  return {
    models,
    defaultModelId: pickStartingModel(models, response.default),
    notice: [response.phi_mode_message, response.confidential_mode_message]
      .filter(Boolean)
      .join(' '),
  }
}
