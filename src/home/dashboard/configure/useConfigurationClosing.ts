import { useDeferClickWhileBusy, useStableCallback } from '../../../kit/data/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/**
 * Returns functions that close the dialog for configuring the dashboard. It doesn't always close
 * immediately:
 *
 * - During a save, it waits if there are newer changes or if the user has clicked "Save."
 * - After a save, it first saves what the user has changed in the meantime, such as a preset's name.
 * - If saving fails, it stays open to show the error, unless the user has clicked "Close."
 */
export function useConfigurationClosing(configuration: Configuration, onClose: () => void) {
  const { hasNoModules, isDirty, isSaving, error } = configuration
  const { hasNewName } = configuration.presetRenaming

  const queueClick = useDeferClickWhileBusy<'close' | 'save'>(isSaving, (clickDuringSave) => {
    if (clickDuringSave === 'close') close()
    else if (isDirty || hasNewName) void saveAndClose()
    else if (!error) close()
  })

  function close() {
    // There can only be newer changes during a save, so the queued click is always handled.
    if (configuration.hasNewerChanges) {
      queueClick('close')
      return
    }
    configuration.savePendingChoices()
    onClose()
  }

  async function saveAndClose() {
    if (isSaving) {
      queueClick('save')
      return
    }
    // Don't save a template without modules that hasn't been changed: it would become a preset.
    if (hasNoModules && !isDirty) onClose()
    else if (await configuration.save()) closeAfterSave()
  }

  // This callback is stable so that it sees the changes that were made during the save.
  const closeAfterSave = useStableCallback(() => {
    // The user may have typed a new name for the preset during the save.
    if (hasNewName) void saveAndClose()
    else close()
  })

  return { close, saveAndClose }
}
