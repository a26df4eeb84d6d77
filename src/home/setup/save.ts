import type { PanelHost } from '../../kit/panels/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { readPersonaProfile } from '../../lib/persona.ts'
import { object } from '../../lib/read.ts'
import { readToolMenu, type ToolChoices, type ToolMenu } from '../../lib/toolMenu.ts'
import {
  chromeBarsFromFlags,
  findPersona,
  getSettingsForThemePreset,
  reloadThemeStyleSheet,
  type AccountSettings,
} from '../../settings/index.ts'
import { loadStartingModels, type SetupAccount } from './load.ts'
import type { OnboardingProgressEvent } from './createOnboardingEventQueue.ts'
import { STEP, type StepId } from './progress.ts'
import type { Choices } from './setup.ts'

const request = createHttpClient(
  getDefaultErrorMessageOptions('Your setup choice could not be saved.'),
)
const timeoutMs = 20_000

interface SaveStepOptions {
  host: PanelHost
  /** Undefined if the account couldn't be loaded. */
  account: SetupAccount | undefined
  onToolMenuSaved: (menu: ToolMenu) => void
  /** Called with the models that are available now, even if the selected one isn't among them. */
  onModelsReloaded: (models: Awaited<ReturnType<typeof loadStartingModels>>) => void
}

/** Saves the user's choices in one step of the setup. */
export async function saveSetupStep(
  stepId: StepId,
  choices: Choices,
  { host, account, onToolMenuSaved, onModelsReloaded }: SaveStepOptions,
): Promise<void> {
  const { persona, industry, specialty, shape, bars } = choices
  switch (stepId) {
    case STEP.persona:
      if (account?.isOwner && persona !== 'custom' && !findPersona(persona))
        throw new Error('Choose one of the eight Quorvin personas to continue.')
      return saveAccountChoice(host, account, { persona })
    case STEP.knowledge:
      return saveAccountChoice(host, account, { industry, industry_specialty: specialty })
    case STEP.look:
      await saveAccountChoice(host, account, {
        ...buildChosenThemeSettings(choices.theme, account?.settings),
        interface_shape: shape,
        chrome_bars: chromeBarsFromFlags(bars.header, bars.footer),
      })
      // Apply the new look in the background, so that the user doesn't have to wait for it. Errors
      // are ignored.
      void reloadThemeStyleSheet().catch(() => {})
      return
    case STEP.dashboard:
      return saveDashboardChoice(choices.template)
    case STEP.tools:
      onToolMenuSaved(await saveToolChoices(host, choices.toolPlan.values))
      return
    case STEP.models:
      return saveModelIfAvailable(host, choices.model, onModelsReloaded)
    default:
    // The other steps have nothing to save.
  }
}

/**
 * Returns the settings to save for a theme. As in the appearance settings, selecting another theme
 * removes the custom colors of the previous one.
 */
const buildChosenThemeSettings = (theme: string, savedSettings: AccountSettings | undefined) =>
  savedSettings?.theme_overrides && savedSettings.theme_preset !== theme
    ? getSettingsForThemePreset(theme, savedSettings.theme_overrides)
    : { theme_preset: theme }

const readSaved = object({ persona_profile: readPersonaProfile })

/**
 * Saves a setting for the whole account. Only the owner can change these, so nothing is sent for
 * other users.
 */
async function saveAccountChoice(
  host: PanelHost,
  account: SetupAccount | undefined,
  json: Partial<AccountSettings>,
): Promise<void> {
  if (!account)
    throw new Error(
      'Account setup is temporarily unavailable. Finish later and try again after refreshing the page.',
    )
  if (!account.isOwner) return
  const { persona_profile: personaProfile } = await request('/api/account-settings', {
    method: 'PUT',
    json,
    timeoutMs,
    read: readSaved,
  })
  if (!json.persona || !personaProfile) return
  host.changeSession({ personaProfile, persona: personaProfile.key || json.persona })
}

const readMenu = object({ menu: readToolMenu })

async function saveToolChoices(host: PanelHost, preferences: ToolChoices) {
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

async function saveDashboardChoice(template: string): Promise<void> {
  if (!template) throw new Error('Choose a starting Dashboard to launch Quorvin.')
  await request('/api/dashboard/preferences', {
    ...getDefaultErrorMessageOptions('Your Dashboard choice could not be saved.'),
    method: 'PUT',
    json: { quick_template: template },
    timeoutMs,
  })
  emitAppEvent('quorvin:dashboard-preferences-updated')
}

async function saveModelIfAvailable(
  host: PanelHost,
  model: string,
  onModelsReloaded: SaveStepOptions['onModelsReloaded'],
): Promise<void> {
  const latestModels = await loadStartingModels()
  const isAvailable = latestModels.models.some(({ id }) => id === model)
  if (isAvailable) await saveStartingModel(host, model)
  // Show the latest models, so that the user can choose another one.
  onModelsReloaded(latestModels)
  if (!isAvailable)
    throw new Error('Your available models changed. Please select an available model and continue.')
}

async function saveStartingModel(host: PanelHost, model: string): Promise<void> {
  await request('/api/user/preference', {
    ...getDefaultErrorMessageOptions('Your starting model could not be saved. Please try again.'),
    method: 'POST',
    json: { field: 'preferred_model', value: model },
    timeoutMs,
    isSuccess: (body) => body['success'] === true,
  })
  host.chooseModel(model)
}

export const sendOnboardingProgress = (json: OnboardingProgressEvent) =>
  request('/api/getting-started/onboarding', {
    method: 'POST',
    json,
    // Use a short timeout, because users who leave the setup wait for this request.
    timeoutMs: 8000,
    isSuccess: (body) => body['success'] === true,
  })
