import { useDeferClickWhileBusy, useStableCallback } from '../../../kit/data/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/**
 * Returns the functions for the dialog's buttons "Close" and "Save Dashboard." Closing saves the
 * choices in the background, while "Save Dashboard" keeps the dialog open until everything is
 * saved.
 */
export function useConfigurationClosing(configuration: Configuration, onClose: () => void) {
  const { choices, presetRenaming, isMinimalTemplate, isBusy, error } = configuration
  const { hasNewName } = presetRenaming
  const queueClick = useDeferClickWhileBusy<'close' | 'save'>(isBusy, handleQueuedClick)
  // After a save, `saveAndClose` needs the functions and values of the latest render, because its own
  // ones are outdated.
  const getLatest = useStableCallback(() => ({ hasNewName, close, saveAndClose }))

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
    // Don't save a minimal template that hasn't been changed: it would become a preset.
    if (isMinimalTemplate && !choices.isDirty) {
      onClose()
      return
    }
    // If a save fails, the dialog stays open and shows the error.
    if (!(await choices.saveNow())) return
    if (hasNewName && !(await presetRenaming.saveNameAndHideField())) return

    // The user may have changed something during the save. `close` saves newer choices, but not a
    // newer name for the preset.
    const latest = getLatest()
    if (latest.hasNewName) void latest.saveAndClose()
    else latest.close()
  }

  /** Handles the last click that was made while the dialog was busy. */
  function handleQueuedClick(click: 'close' | 'save') {
    if (click === 'close') close()
    else if (choices.isDirty || hasNewName) void saveAndClose()
    // Everything is saved, so close the dialog, unless it has to show why an action has failed.
    else if (!error) close()
  }

  return { close, saveAndClose }
}
