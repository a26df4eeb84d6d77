import { useDeferClickWhileBusy, useStableCallback } from '../../../kit/data/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/**
 * Returns the functions for the dialog's buttons "Close" and "Save Dashboard." Closing saves the
 * choices in the background, while "Save Dashboard" keeps the dialog open until everything is
 * saved. If a save or an action is already running, the click usually has to wait for it.
 */
export function useConfigurationClosing(configuration: Configuration, onClose: () => void) {
  const { choices, presetRenaming, isMinimalTemplate, isBusy, error } = configuration
  const { hasNewName } = presetRenaming
  /** Handles the click when the running save or action has ended. Only the last click counts. */
  const queueClick = useDeferClickWhileBusy<'close' | 'save'>(isBusy, handleQueuedClick)

  function closeAndSaveInBackground() {
    if (!isBusy) closeWhenIdle()
    // Changes that the running save doesn't contain have to be saved after it.
    else if (choices.hasUnsentChanges) queueClick('close')
    else onClose()
  }

  function saveAndClose() {
    if (isBusy) queueClick('save')
    else void saveAndCloseWhenIdle()
  }

  function handleQueuedClick(click: 'close' | 'save') {
    if (click === 'close') return closeWhenIdle()
    if (choices.isDirty || hasNewName) return void saveAndCloseWhenIdle()
    // Everything is saved, so close the dialog, unless it has to show why an action has failed.
    if (!error) closeWhenIdle()
  }

  function closeWhenIdle() {
    if (choices.canSave) void choices.saveNow()
    // Discard choices that can't be saved, such as a dashboard without modules.
    else choices.discard()
    onClose()
  }

  async function saveAndCloseWhenIdle() {
    // Don't save a minimal template that hasn't been changed: it would become a preset.
    if (isMinimalTemplate && !choices.isDirty) return onClose()
    // If a save fails, the dialog stays open and shows the error.
    if (!(await choices.saveNow())) return
    if (hasNewName && !(await presetRenaming.saveNameAndHideField())) return
    saveLaterChangesAndClose()
  }

  /** A stable callback, because the values of the render that started the save are outdated. */
  const saveLaterChangesAndClose = useStableCallback(() => {
    // `closeAndSaveInBackground` also saves choices, but not a name that was typed during the save.
    if (hasNewName) saveAndClose()
    else closeAndSaveInBackground()
  })

  return { closeAndSaveInBackground, saveAndClose }
}
