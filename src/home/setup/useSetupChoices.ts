import { useState } from 'react'
import { omitFields } from '../../kit/data/changedFields.ts'
import { useLoad } from '../../kit/data/index.ts'
import { localStore } from '../../lib/storage.ts'
import { chromeBarsFlags, loadSpecialties } from '../../settings/index.ts'
import type { SetupAccount } from './load.ts'
import type { Choices, Setup } from './setup.ts'
import { getToolEnabledStates, canChooseOnboardingTools, readStoredToolPlan } from './toolGoals.ts'
import type { SetupData } from './useSetupData.ts'

/**
 * The user's choices in the setup, and the lists to choose from. Nothing is saved here, except that
 * this device remembers the selected tools.
 */
export function useSetupChoices(data: SetupData, storageKey: string) {
  const account = data.account.data
  const dashboard = data.dashboard.data
  const toolMenu = data.toolMenu.data
  const startingModels = data.startingModels.data

  /** Only contains what the user has chosen since the setup was opened. */
  const [changedChoices, setChangedChoices] = useState<Partial<Choices>>({})
  const industry = changedChoices.industry ?? account?.settings.industry ?? 'general'
  const loadedSpecialties = useLoad(
    ['setup', 'specialties', industry],
    (signal) => loadSpecialties(industry, signal),
    { enabled: account?.isOwner === true },
  )
  /** The first specialty of a newly selected industry is preselected. */
  const isSpecialtyPreselected =
    changedChoices.industry !== undefined && changedChoices.specialty === undefined
  const menu = toolMenu && canChooseOnboardingTools(toolMenu) ? toolMenu : null
  const models: Setup['models'] = {
    list: startingModels?.models ?? [],
    defaultModelId: startingModels?.defaultModelId ?? '',
    notice: startingModels?.notice ?? '',
    isLoading: data.startingModels.refreshing,
    problem: data.startingModels.error,
    reload: () => void data.startingModels.reload(),
  }

  /** Returns null for "General / no specialty." */
  function getSelectedSpecialty(): string | null {
    if (isSpecialtyPreselected) return loadedSpecialties.data?.[0]?.value ?? null
    if (changedChoices.specialty !== undefined) return changedChoices.specialty
    return account?.settings.industry_specialty ?? null
  }

  function getToolPlan(): Choices['plan'] {
    const { plan } = changedChoices
    if (!menu) return plan ?? { goals: [], values: {} }
    if (!plan) return readStoredToolPlan(menu, storageKey)
    // The menu can be reloaded after the user has selected tools. Leave out those that are no longer
    // available.
    return { ...plan, values: getToolEnabledStates(menu, (tool) => plan.values[tool] === true) }
  }

  const choices: Choices = {
    ...getSavedSetupChoices(account),
    template: dashboard?.template ?? '',
    showsGuide: true,
    industry,
    // The user's choices replace the saved and default values above.
    ...changedChoices,
    // These also depend on lists that may still be loading, or that lack what the user has chosen.
    specialty: getSelectedSpecialty(),
    plan: getToolPlan(),
    model: models.list.find(({ id }) => id === changedChoices.model)?.id ?? models.defaultModelId,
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
    isLoadingNewIndustry: loadedSpecialties.loading && isSpecialtyPreselected,
  }
  return { choices, change, menu, models, specialties, templates: dashboard?.templates ?? [] }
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
