import { useDeferClickWhileBusy, useStableCallback } from '../../../kit/data/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/**
 * Returns functions that close the dialog for configuring the dashboard. It doesn't always close
 * immediately:
 *
 * - During a save, it waits if there are newer changes or if the user has clicked "Save."
 * - After a save, it first saves what the user has changed in the meantime, such as a preset's name.
 * - If saving fails, it stays open to show the error, unless the user wants to leave.
 */
export function useConfigurationClosing(configuration: Configuration, onClose: () => void) {
  const { isMinimal, isDirty, isSaving } = configuration
  const { hasNewName } = configuration.presetRenaming

  const queueClick = useDeferClickWhileBusy<'save' | 'leave'>(isSaving, (action) => {
    const hasUnsavedChanges = isDirty || hasNewName
    if (action === 'save' && hasUnsavedChanges) void saveAndClose()
    else if (action === 'leave' || !configuration.error) close()
  })
  function close() {
    if (configuration.hasNewerChanges) {
      queueClick('leave')
      return
    }
    configuration.savePendingChoices()
    onClose()
  }
  async function saveAndClose() {
    if (isSaving) queueClick('save')
    else if (isMinimal && !isDirty) onClose()
    else if (await configuration.save()) closeAfterSave()
  }
  // This callback is stable so that it sees the changes that were made during the save.
  const closeAfterSave = useStableCallback(() => {
    if (hasNewName) void saveAndClose()
    else close()
  })
  return { close, saveAndClose }
}
