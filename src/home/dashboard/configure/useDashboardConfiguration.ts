import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { isMinimalDashboardTemplate } from '../../isMinimalDashboardTemplate.ts'
import { useHome } from '../../useHome.ts'
import type { Preferences } from '../records.ts'
import { reloadDashboardPreferences, saveDashboardPreferences } from '../requests.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { findActiveDashboardPreset, type Choices } from './choices.ts'
import { useAutosavedChoices } from './useAutosavedChoices.ts'
import { usePresetRenaming } from './usePresetRenaming.ts'

export type Configuration = ReturnType<typeof useDashboardConfiguration>

/**
 * State of the dialog for configuring the dashboard. There are two kinds of changes:
 *
 * - Choices, such as the modules and the layout, are saved automatically.
 * - Actions, such as applying a template, are sent immediately. Most of them replace the choices,
 *   so they can't start until these are saved.
 */
export function useDashboardConfiguration() {
  const { dashboard } = useHome()
  const preferences = useDashboardSection('preferences')
  const [notice, setNotice] = useState('')
  const { run, busy: isActionRunning, error: actionError, clearError } = useActionRunner()
  const preset = findActiveDashboardPreset(preferences)

  /** Runs an action, unless another one is running: `run` ignores calls with the same name. */
  const runAction = (work: () => Promise<void>) => run('apply', work)

  async function sendAndReload(
    body: Record<string, unknown>,
    getNotice: (saved: Preferences | undefined) => string,
    errorMessage?: string,
  ) {
    const saved = await saveDashboardPreferences(dashboard, body, errorMessage)
    await reloadDashboardPreferences(dashboard)
    setNotice(getNotice(saved))
    // Refresh the dashboard, because newly selected modules may need data that hasn't been loaded
    // yet.
    void dashboard.refresh()
  }

  /**
   * Whether changes can also be saved in a preset, because one is selected or the user can still
   * create another one.
   */
  const canSaveToPreset =
    preset !== undefined || preferences.custom_presets.length < preferences.max_custom_presets
  const getChoicesSavedNotice = (saved: Preferences | undefined) => {
    if (!canSaveToPreset) return 'Dashboard updated.'
    const savedPreset = saved && findActiveDashboardPreset(saved)
    return `Saved as ${savedPreset?.name ?? 'User Preset 1'}.`
  }
  const saveDashboardChoices = (choices: Choices, { isNewPreset }: { isNewPreset: boolean }) =>
    sendAndReload(
      {
        ...choices,
        save_custom_preset: canSaveToPreset,
        create_custom_preset: isNewPreset,
        ...(!isNewPreset && preset && { preset_name: preset.name }),
      },
      getChoicesSavedNotice,
    )
  const choices = useAutosavedChoices({
    preferences,
    isActionRunning,
    saveChoices: (values) => saveDashboardChoices(values, { isNewPreset: false }),
  })
  const { values, isDirty, isSaving } = choices
  const isIdle = !isSaving && !isDirty

  const presetRenaming = usePresetRenaming({
    preset,
    canSaveNow: isIdle,
    runAction,
    saveName: (id, name) =>
      sendAndReload({ rename_preset_id: id, preset_name: name }, () => 'Preset renamed.'),
  })

  /** Applies a template or preset, or deletes a preset. */
  const applyDashboardChange = (
    body: Record<string, unknown>,
    successNotice = 'Dashboard updated.',
  ) =>
    isIdle &&
    runAction(() =>
      sendAndReload(body, () => successNotice, 'That Dashboard view could not be applied.'),
    )

  return {
    preferences,
    preset,
    /**
     * Whether the selected template shows a start page without modules. There is then nothing to
     * arrange.
     */
    hasNoModules: isMinimalDashboardTemplate(preferences.active_template_key),
    values,
    isDirty,
    /** Whether choices are being saved or an action is running. */
    isSaving,
    /** Whether an action is running. Unlike an automatic save, it locks the fields. */
    isActionRunning,
    /** Whether actions can start: there are no unsaved choices, and nothing is being saved. */
    isIdle,
    hasNewerChanges: choices.hasNewerChanges,
    notice,
    error: actionError ?? choices.error,
    change(changed: Partial<Choices>) {
      if (isActionRunning) return
      setNotice('')
      clearError()
      choices.change(changed)
    },
    /** Shows an error that explains why something can't be selected. */
    showError: (reason: string) =>
      // The dialog displays the error of the last failed action, so run one that fails.
      run('refuse', () => {
        throw new Error(reason)
      }),
    applyChange: applyDashboardChange,
    discard: choices.discard,
    savePendingChoices: choices.savePendingChoices,
    /** Saves the choices, and the preset's name if the user has typed a new one. */
    async save() {
      if (isSaving || !(await choices.saveNow())) return false
      return !presetRenaming.hasNewName || presetRenaming.saveNow()
    },
    presetRenaming,
    createPreset: () =>
      isIdle && runAction(() => saveDashboardChoices(values, { isNewPreset: true })),
    /** Replaces all choices, including unsaved ones. */
    restoreDefaults: () =>
      !isSaving &&
      runAction(async () => {
        await sendAndReload(
          { use_recommended_defaults: true },
          () => 'Recommended defaults restored.',
        )
        choices.discard()
      }),
  }
}
