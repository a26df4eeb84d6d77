import { useState } from 'react'
import { omitFields } from '../../kit/data/changedFields.ts'
import { useLoad } from '../../kit/data/index.ts'
import type { ToolMenu } from '../../lib/toolMenu.ts'
import { localStore } from '../../lib/storage.ts'
import { chromeBarsFlags, loadSpecialties } from '../../settings/index.ts'
import type { SetupAccount } from './load.ts'
import { getToolPlanStorageKey } from './progress.ts'
import type { Choices, SetupScreenProps } from './setup.ts'
import { getToolChoices, canChooseTools, readStoredToolPlan, type ToolPlan } from './toolGoals.ts'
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
  const { industry, specialty, specialties } = useSpecialtyChoice(account, changedChoices)
  const editableToolMenu = toolMenu && canChooseTools(toolMenu) ? toolMenu : null
  const models: SetupScreenProps['models'] = {
    list: startingModels?.models ?? [],
    defaultModelId: startingModels?.defaultModelId ?? '',
    notice: startingModels?.notice ?? '',
    isLoading: data.startingModels.refreshing,
    problem: data.startingModels.error,
    reload: () => void data.startingModels.reload(),
  }

  const choices: Choices = {
    ...getSavedSetupChoices(account),
    template: dashboard?.template ?? '',
    showsGuide: true,
    // The user's choices replace the saved and default values above.
    ...changedChoices,
    // These also depend on lists that may still be loading, or that lack what the user has chosen.
    industry,
    specialty,
    toolPlan: getSelectedToolPlan(editableToolMenu, changedChoices.toolPlan, storageKey),
    model: models.list.find(({ id }) => id === changedChoices.model)?.id ?? models.defaultModelId,
  }

  function change(changes: Partial<Choices>) {
    setChangedChoices((current) => ({
      // A specialty belongs to one industry, so selecting an industry resets it.
      ...(changes.industry === undefined ? current : omitFields(current, ['specialty'])),
      ...changes,
    }))
    if (changes.toolPlan) localStore.writeJson(getToolPlanStorageKey(storageKey), changes.toolPlan)
  }

  return {
    choices,
    change,
    editableToolMenu,
    models,
    specialties,
    templates: dashboard?.templates ?? [],
  }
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

/**
 * Returns the selected industry and specialty, and the specialties of this industry. A specialty of
 * null means "General / no specialty."
 */
function useSpecialtyChoice(account: SetupAccount | undefined, changedChoices: Partial<Choices>) {
  const industry = changedChoices.industry ?? account?.settings.industry ?? 'general'
  const loadedSpecialties = useLoad(
    ['setup', 'specialties', industry],
    (signal) => loadSpecialties(industry, signal),
    { enabled: account?.isOwner === true },
  )
  const mustPreselectSpecialty =
    changedChoices.industry !== undefined && changedChoices.specialty === undefined

  function getSpecialty(): string | null {
    if (changedChoices.specialty !== undefined) return changedChoices.specialty
    // Preselect the first specialty of a newly selected industry.
    if (mustPreselectSpecialty) return loadedSpecialties.data?.[0]?.value ?? null
    return account?.settings.industry_specialty ?? null
  }

  const specialties: SetupScreenProps['specialties'] = {
    options: loadedSpecialties.data ?? [],
    isLoading: loadedSpecialties.loading,
    isLoadingNewIndustry: loadedSpecialties.loading && mustPreselectSpecialty,
  }
  return { industry, specialty: getSpecialty(), specialties }
}

/** Returns the tools to show as selected. `changedPlan` contains the user's latest selection. */
function getSelectedToolPlan(
  editableToolMenu: ToolMenu | null,
  changedPlan: ToolPlan | undefined,
  storageKey: string,
): ToolPlan {
  // The menu hasn't loaded, or the user can't choose tools.
  if (!editableToolMenu) return changedPlan ?? { goals: [], values: {} }
  // Continue with the tools that were selected when the setup was last open on this device.
  if (!changedPlan) return readStoredToolPlan(editableToolMenu, storageKey)
  // The menu can be reloaded after the user has selected tools. Leave out those that are no longer
  // available.
  const values = getToolChoices(editableToolMenu, (tool) => changedPlan.values[tool] === true)
  return { ...changedPlan, values }
}
