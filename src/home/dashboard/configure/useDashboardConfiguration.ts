import { useActionRunner } from '../../../kit/data/index.ts'
import { isMinimalDashboardTemplate } from '../../isMinimalDashboardTemplate.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import {
  buildChoicesRequest,
  canSaveToPreset,
  findActiveDashboardPreset,
  getPresetSavedNotice,
  type Choices,
} from './choices.ts'
import { useAutosavedChoices } from './useAutosavedChoices.ts'
import { usePresetRenaming, type Preset } from './usePresetRenaming.ts'
import { useSavePreferences, type SaveMessages } from './useSavePreferences.ts'

const NOT_APPLIED = 'That Dashboard view could not be applied.'

export type Configuration = ReturnType<typeof useDashboardConfiguration>

/**
 * State of the dialog for configuring the dashboard. There are two kinds of changes:
 *
 * - `choices`, such as the modules and the layout, are saved automatically.
 * - `actions`, such as applying a template, are sent immediately. Most of them replace the choices,
 *   so they can't start until these are saved.
 */
export function useDashboardConfiguration() {
  const preferences = useDashboardSection('preferences')
  const preset = findActiveDashboardPreset(preferences)
  const { savePreferences, notice, clearNotice } = useSavePreferences()
  const actionRunner = useActionRunner()

  const choicesMessages: SaveMessages = {
    successMessage: canSaveToPreset(preferences) ? getPresetSavedNotice : undefined,
  }
  const saveDashboardChoices = (values: Choices) =>
    savePreferences(
      buildChoicesRequest(values, preferences, { isNewPreset: false }),
      choicesMessages,
    )
  const choices = useAutosavedChoices({
    preferences,
    saveChoices: saveDashboardChoices,
    isActionRunning: actionRunner.busy,
    onChange() {
      clearNotice()
      actionRunner.clearError()
    },
  })

  const isBusy = choices.isSaving || actionRunner.busy
  const canStartAction = !isBusy && !choices.isDirty
  // All actions that save something have the same name, so that only one of them runs at a time.
  const runAction = (work: () => Promise<void>) => actionRunner.run('apply', work)

  const presetRenaming = usePresetRenaming({
    preset,
    canSaveNow: canStartAction,
    runAction,
    saveName: (id, name) =>
      savePreferences(
        { rename_preset_id: id, preset_name: name },
        { successMessage: 'Preset renamed.' },
      ),
  })

  async function applyDashboardChange(request: Record<string, unknown>, messages: SaveMessages) {
    if (canStartAction) await runAction(() => savePreferences(request, messages))
  }

  /** Resolves to whether it worked. */
  async function restoreDefaults() {
    // This replaces all choices, so it can also start if some are unsaved.
    if (isBusy) return false
    return runAction(async () => {
      await savePreferences(
        { use_recommended_defaults: true },
        { successMessage: 'Recommended defaults restored.' },
      )
      choices.discard()
    })
  }

  const actions = {
    canStart: canStartAction,
    applyTemplate: (key: string) =>
      applyDashboardChange({ quick_template: key }, { errorMessage: NOT_APPLIED }),
    applyPreset: (id: Preset['id']) =>
      applyDashboardChange({ activate_preset_id: id }, { errorMessage: NOT_APPLIED }),
    deletePreset: (id: Preset['id']) =>
      applyDashboardChange(
        { delete_preset_id: id },
        {
          successMessage: 'Preset deleted. Your current layout is unchanged.',
          errorMessage: NOT_APPLIED,
        },
      ),
    createPreset: () =>
      applyDashboardChange(
        buildChoicesRequest(choices.values, preferences, { isNewPreset: true }),
        choicesMessages,
      ),
    restoreDefaults,
  }

  /**
   * Shows why something can't be selected. This runs an action that fails, so that the message
   * disappears like the errors of other actions.
   */
  const showSelectionError = (reason: string) =>
    actionRunner.run('select', () => {
      throw new Error(reason)
    })

  return {
    preferences,
    preset,
    /** Minimal templates show a start page without modules, so there is nothing to arrange. */
    isMinimalTemplate: isMinimalDashboardTemplate(preferences.active_template_key),
    /** Whether choices are being saved or an action is running. */
    isBusy,
    notice,
    error: actionRunner.error ?? choices.error,
    showSelectionError,

    choices,
    presetRenaming,
    actions,
  }
}
