import { useState } from 'react'
import { omitFields } from '../../kit/data/changedFields.ts'
import { useLoad } from '../../kit/data/index.ts'
import { localStore } from '../../lib/storage.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'
import { chromeBarsFlags, loadSpecialties } from '../../settings/index.ts'
import type { loadDashboardTemplates, loadStartingModels, SetupAccount } from './load.ts'
import type { Choices, Setup } from './setup.ts'
import { getToolEnabledStates, canChooseOnboardingTools, readStoredToolPlan } from './toolGoals.ts'

/** What the user can choose from, and what is already saved. Undefined until it has loaded. */
interface SetupData {
  account: SetupAccount | undefined
  dashboard: Awaited<ReturnType<typeof loadDashboardTemplates>> | undefined
  toolMenu: ToolMenu | undefined
  startingModels: Awaited<ReturnType<typeof loadStartingModels>> | undefined
}

/**
 * The user's choices in the setup, and the lists to choose from. Nothing is saved here, except that
 * this device remembers the selected tools.
 */
export function useSetupChoices(
  { account, dashboard, toolMenu, startingModels }: SetupData,
  storageKey: string,
) {
  const [changedChoices, setChangedChoices] = useState<Partial<Choices>>({})
  const industry = changedChoices.industry ?? account?.settings.industry ?? 'general'
  const loadedSpecialties = useLoad(
    ['setup', 'specialties', industry],
    (signal) => loadSpecialties(industry, signal),
    { enabled: account?.isOwner === true },
  )
  const menu = toolMenu && canChooseOnboardingTools(toolMenu) ? toolMenu : null
  const models = startingModels?.models ?? []
  const defaultModelId = startingModels?.defaultModelId ?? ''

  /** Returns null for "General / no specialty." */
  function getSelectedSpecialty(): string | null {
    if (changedChoices.specialty !== undefined) return changedChoices.specialty
    // Preselect the first specialty of a newly selected industry.
    if (changedChoices.industry !== undefined) return loadedSpecialties.data?.[0]?.value ?? null
    return account?.settings.industry_specialty ?? null
  }

  function getToolPlan(): Choices['plan'] {
    if (!menu) return changedChoices.plan ?? { goals: [], values: {} }
    const { goals, values } = changedChoices.plan ?? readStoredToolPlan(menu, storageKey)
    return { goals, values: getToolEnabledStates(menu, (tool) => values[tool] === true) }
  }

  const choices: Choices = {
    ...getSavedSetupChoices(account),
    template: dashboard?.template ?? '',
    showsGuide: true,
    industry,
    ...changedChoices,
    // The rest depends on lists that may still be loading, or that lack what the user has chosen.
    specialty: getSelectedSpecialty(),
    plan: getToolPlan(),
    model: models.find(({ id }) => id === changedChoices.model)?.id ?? defaultModelId,
  }

  function change(changes: Partial<Choices>) {
    setChangedChoices((current) => ({
      // A specialty belongs to one industry, so selecting an industry resets it.
      ...(changes.industry === undefined ? current : omitFields(current, ['specialty'])),
      ...changes,
    }))
    if (changes.plan) localStore.writeJson(`${storageKey}.tools`, changes.plan)
  }

  const specialties: Setup['specialties'] = {
    options: loadedSpecialties.data ?? [],
    isLoading: loadedSpecialties.loading,
    isLoadingNewIndustry:
      loadedSpecialties.loading &&
      changedChoices.industry !== undefined &&
      changedChoices.specialty === undefined,
  }
  return { choices, change, menu, models, defaultModelId, specialties }
}

/** Returns the account's saved choices, or defaults if they haven't loaded. */
function getSavedSetupChoices(account: SetupAccount | undefined) {
  const settings = account?.settings
  return {
    persona: account?.persona ?? 'quorvin',
    theme: settings?.theme_preset ?? 'classic',
    shape: settings?.interface_shape ?? 'rounded',
    bars: chromeBarsFlags(settings?.chrome_bars),
  }
}
