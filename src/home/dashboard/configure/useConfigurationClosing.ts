import { useDeferClickWhileBusy, useStableCallback } from '../../../kit/data/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/**
 * Returns functions that close the dialog for configuring the dashboard. It doesn't always close
 * immediately:
 *
 * - While the dialog is busy, it waits if there are newer changes or if the user has clicked "Save."
 * - After a save, it first saves what the user has changed in the meantime, such as a preset's name.
 * - If saving fails, it stays open to show the error, unless the user has clicked "Close."
 */
export function useConfigurationClosing(configuration: Configuration, onClose: () => void) {
  const { hasNoModules, isDirty, isBusy, error } = configuration
  const { hasNewName } = configuration.presetRenaming

  const queueClick = useDeferClickWhileBusy<'close' | 'save'>(isBusy, handleQueuedClick)

  /** Handles a click that was made while the dialog was busy. */
  function handleQueuedClick(click: 'close' | 'save') {
    if (click === 'close') close()
    else if (isDirty || hasNewName) void saveAndClose()
    // Everything is saved, so close the dialog, unless it has to show why an action has failed.
    else if (!error) close()
  }

  function close() {
    if (configuration.hasChangesToSaveLater) {
      queueClick('close')
      return
    }
    configuration.saveOrDiscardChoices()
    onClose()
  }

  async function saveAndClose() {
    if (isBusy) {
      queueClick('save')
      return
    }
    // Don't save a template without modules that hasn't been changed: it would become a preset.
    if (hasNoModules && !isDirty) onClose()
    else if (await configuration.save()) closeAfterSave()
  }

  // This callback is stable so that it sees the changes that were made during the save.
  const closeAfterSave = useStableCallback(() => {
    // If the user has typed a new name for the preset during the save, save again. This function is
    // then called once more.
    if (hasNewName) void saveAndClose()
    else close()
  })

  return { close, saveAndClose }
}
