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
import { useDashboardRequests } from './useDashboardRequests.ts'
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
  const preferences = useDashboardSection('preferences')
  const preset = findActiveDashboardPreset(preferences)
  const { isActionRunning, runAction, savePreferences, ...messages } = useDashboardRequests()

  const saveDashboardChoices = (values: Choices, { isNewPreset }: { isNewPreset: boolean }) =>
    savePreferences(buildChoicesRequest(values, preferences, { isNewPreset }), {
      getNotice: canSaveToPreset(preferences) ? getPresetSavedNotice : () => 'Dashboard updated.',
    })
  const choices = useAutosavedChoices({
    preferences,
    isActionRunning,
    saveChoices: (values) => saveDashboardChoices(values, { isNewPreset: false }),
  })
  const { values, isDirty, isBusy } = choices
  const canStartAction = !isBusy && !isDirty

  const presetRenaming = usePresetRenaming({
    preset,
    canSaveNow: canStartAction,
    runAction,
    saveName: (id, name) =>
      savePreferences(
        { rename_preset_id: id, preset_name: name },
        { getNotice: () => 'Preset renamed.' },
      ),
  })

  const applyDashboardChange = (
    body: Record<string, unknown>,
    successNotice = 'Dashboard updated.',
  ) =>
    canStartAction &&
    runAction(() =>
      savePreferences(body, {
        getNotice: () => successNotice,
        errorMessage: 'That Dashboard view could not be applied.',
      }),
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
    isBusy,
    /**
     * Whether the user can change the choices. They can do so during an automatic save, but not
     * during an action, because it may replace them.
     */
    canChangeChoices: !isActionRunning,
    /** Whether there are no unsaved choices, and nothing is being saved. */
    canStartAction,
    hasChangesToSaveLater: choices.hasChangesToSaveLater,
    notice: messages.notice,
    error: messages.error ?? choices.error,
    showError: messages.showError,
    change(changed: Partial<Choices>) {
      if (isActionRunning) return
      messages.clearNoticeAndError()
      choices.change(changed)
    },
    discard: choices.discard,
    saveOrDiscardChoices: choices.saveOrDiscard,
    /** Saves the choices, and the preset's name if the user has typed a new one. */
    async save() {
      if (isBusy || !(await choices.saveNow())) return false
      return !presetRenaming.hasNewName || presetRenaming.saveNameAndHideField()
    },
    presetRenaming,
    /** Applies a template or preset, or deletes a preset. */
    applyChange: applyDashboardChange,
    createPreset: () =>
      canStartAction && runAction(() => saveDashboardChoices(values, { isNewPreset: true })),
    /** Replaces all choices, including unsaved ones. */
    restoreDefaults: () =>
      !isBusy &&
      runAction(async () => {
        await savePreferences(
          { use_recommended_defaults: true },
          { getNotice: () => 'Recommended defaults restored.' },
        )
        choices.discard()
      }),
  }
}
