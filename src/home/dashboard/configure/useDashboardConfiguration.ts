import { useEffect, useEffectEvent, useState } from 'react'
import { useActionRunner, useForm } from '../../../kit/data/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isMinimalDashboardTemplate } from '../../isMinimalDashboardTemplate.ts'
import { useHome } from '../../useHome.ts'
import type { Preferences } from '../records.ts'
import { reloadDashboardPreferences, saveDashboardPreferences } from '../requests.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { findActiveDashboardPreset, getDashboardSettings, type Choices } from './choices.ts'
import { usePresetRenaming } from './usePresetRenaming.ts'

export type Configuration = ReturnType<typeof useDashboardConfiguration>

const AUTOSAVE_DELAY_MS = 900

/**
 * State of the dialog for configuring the dashboard. Choices are saved automatically shortly after
 * the last change.
 */
export function useDashboardConfiguration() {
  const { dashboard } = useHome()
  const preferences = useDashboardSection('preferences')
  const [notice, setNotice] = useState('')
  /** Error of the last automatic save. It stays visible while the next attempt is running. */
  const [saveError, setSaveError] = useState<string | null>(null)
  const { run, busy, error, clearError } = useActionRunner()
  const preset = findActiveDashboardPreset(preferences)
  /** The choices that were last sent to the service, as JSON. Used to detect newer changes. */
  const [lastSentChoices, setLastSentChoices] = useState('')

  async function saveDashboardChanges(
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
    saveDashboardChanges(
      {
        ...choices,
        save_custom_preset: canSaveToPreset,
        create_custom_preset: isNewPreset,
        ...(!isNewPreset && preset && { preset_name: preset.name }),
      },
      getChoicesSavedNotice,
    )
  const form = useForm(
    getDashboardSettings(preferences),
    async (choices) => {
      setLastSentChoices(JSON.stringify(choices))
      try {
        await saveDashboardChoices(choices, { isNewPreset: false })
        setSaveError(null)
      } catch (failure) {
        setSaveError(getErrorMessage(failure))
        throw failure
      }
      return choices
    },
    { savesInBackground: true },
  )

  const { values, dirty } = form
  const isSaving = form.saving || busy
  const isIdle = !isSaving && !dirty
  const canAutosave =
    dirty &&
    !isSaving &&
    preferences.storage_ready &&
    values.modules.length > 0 &&
    values.mobile_modules.length > 0
  const choicesAsJson = JSON.stringify(values)
  useAutosave(canAutosave, choicesAsJson, () => void form.submit())

  const presetRenaming = usePresetRenaming(preset, isIdle, run, (id, name) =>
    saveDashboardChanges({ rename_preset_id: id, preset_name: name }, () => 'Preset renamed.'),
  )

  /**
   * Saves a change that isn't part of the dialog's unsaved choices, such as applying a preset. Does
   * nothing during another save or while there are unsaved choices.
   */
  const applyDashboardChange = (
    body: Record<string, unknown>,
    successNotice = 'Dashboard updated.',
  ) =>
    isIdle &&
    run('apply', () =>
      saveDashboardChanges(body, () => successNotice, 'That Dashboard view could not be applied.'),
    )

  return {
    preferences,
    preset,
    values,
    isMinimal: isMinimalDashboardTemplate(preferences.active_template_key),
    isDirty: dirty,
    isSaving,
    /** True if there are no unsaved choices and nothing is being saved. */
    isIdle,
    /**
     * True while an action such as applying a preset is running. Automatic saves don't lock the
     * dialog.
     */
    isLocked: busy,
    /** True if the user has changed something since the pending save started. */
    hasNewerChanges: isSaving && dirty && choicesAsJson !== lastSentChoices,
    notice,
    error: error ?? saveError,
    change(choices: Partial<Choices>) {
      if (busy) return
      setNotice('')
      setSaveError(null)
      clearError()
      form.change(choices)
    },
    /** Shows an error that explains why something can't be selected. */
    showError: (reason: string) =>
      // The error of an action is displayed in the dialog's footer.
      run('refuse', () => {
        throw new Error(reason)
      }),
    applyChange: applyDashboardChange,
    discard: form.discard,
    /**
     * Call this when the dialog closes. Saves the choices immediately instead of waiting for the
     * automatic save, or discards them if they can't be saved.
     */
    savePendingChoices() {
      if (canAutosave) void form.submit()
      else if (!isSaving) form.discard()
    },
    /** Saves the choices, and the preset's name if the user has typed a new one. */
    async save() {
      if (isSaving || !(await form.submit())) return false
      return !presetRenaming.hasNewName || presetRenaming.save()
    },
    presetRenaming,
    createPreset: () =>
      isIdle && run('apply', () => saveDashboardChoices(values, { isNewPreset: true })),
    restoreDefaults: () =>
      !isSaving &&
      run('apply', async () => {
        await saveDashboardChanges(
          { use_recommended_defaults: true },
          () => 'Recommended defaults restored.',
        )
        form.discard()
      }),
  }
}

/** Calls `save` shortly after the last change of `choices`. */
function useAutosave(canSave: boolean, choices: string, save: () => void) {
  const saveLatest = useEffectEvent(save)
  useEffect(() => {
    if (!canSave) return undefined
    const timer = setTimeout(saveLatest, AUTOSAVE_DELAY_MS)
    return () => clearTimeout(timer)
  }, [canSave, choices])
}
