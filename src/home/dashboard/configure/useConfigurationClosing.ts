import { useDeferClickWhileBusy, useStableCallback } from '../../../kit/data/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/**
 * Returns the functions for the dialog's buttons "Close" and "Save Dashboard." Closing saves the
 * choices in the background, while "Save Dashboard" keeps the dialog open until everything is saved.
 * If the dialog is busy, the click may have to wait.
 */
export function useConfigurationClosing(configuration: Configuration, onClose: () => void) {
  const { choices, presetRenaming, hasNoModules, isBusy, error } = configuration
  const queueClick = useDeferClickWhileBusy<'close' | 'save'>(isBusy, handleQueuedClick)
  // Unlike `closeAfterSave` itself, this sees what the user has changed during the save.
  const closeWithLatestChanges = useStableCallback(closeAfterSave)

  function close() {
    // Changes that the running save doesn't contain have to be saved after it.
    if (isBusy && choices.hasUnsentChanges) {
      queueClick('close')
      return
    }
    if (choices.canSave) void choices.saveNow()
    // Discard choices that can't be saved, such as a dashboard without modules.
    else if (!isBusy) choices.discard()
    onClose()
  }

  async function saveAndClose() {
    if (isBusy) {
      queueClick('save')
      return
    }
    // Don't save a template without modules that hasn't been changed: it would become a preset.
    if (hasNoModules && !choices.isDirty) {
      onClose()
      return
    }
    // If a save fails, the dialog stays open and shows the error.
    if (!(await choices.saveNow())) return
    if (presetRenaming.hasNewName && !(await presetRenaming.saveNameAndHideField())) return
    closeWithLatestChanges()
  }

  function closeAfterSave() {
    // `close` saves newer choices, but not a newer name for the preset.
    if (presetRenaming.hasNewName) void saveAndClose()
    else close()
  }

  /** Handles a click that was made while the dialog was busy. */
  function handleQueuedClick(click: 'close' | 'save') {
    if (click === 'close') close()
    else if (choices.isDirty || presetRenaming.hasNewName) void saveAndClose()
    // Everything is saved, so close the dialog, unless it has to show why an action has failed.
    else if (!error) close()
  }

  return { close, saveAndClose }
}
