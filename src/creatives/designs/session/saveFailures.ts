import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { isConflictError, isNotFoundError } from '../../../lib/http.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { loadDesign } from './designRequests.ts'
import type { SavedDesign } from './designState.ts'
import { getLatestStudio } from '../../panel/latestStudio.ts'
import { offerToRestoreDesign } from './offerToRestoreDesign.tsx'

/**
 * Shows why a design couldn't be saved, after the design or the panel was closed. The user may have
 * reopened the panel since.
 */
export function showErrorInLatestPanel(studio: StudioCore, title: string, failure: unknown): void {
  const message = `“${title}” may not have been saved. ${getErrorMessage(failure)}`
  getLatestStudio(studio).toast(message, 'error')
}

/**
 * If someone else has saved or archived the design in the meantime, loads the latest version. Saving
 * again then creates a new version after theirs.
 */
export async function reloadDesignAfterConflict(
  studio: StudioCore,
  saved: SavedDesign | null,
  failure: unknown,
): Promise<void> {
  const wasSavedByOthers = isConflictError(failure)
  const wasArchived = isNotFoundError(failure)
  if (saved && (wasSavedByOthers || wasArchived)) await reloadSavedDesign(studio, saved.id)
}

/** Offers to restore the design if it was archived, because changes to it can't be saved then. */
export function offerToRestoreIfArchived(studio: StudioCore, title: string): void {
  const { saved } = studio.design.getState()
  if (!saved?.archived) return
  offerToRestoreDesign(
    studio,
    { ...saved, title },
    {
      message: 'This design has been archived. Restore it before you save your draft.',
      onRestored: () => reloadSavedDesign(studio, saved.id),
    },
  )
}

/** Loads the latest version of the design, and keeps the user's unsaved changes. */
async function reloadSavedDesign({ design }: StudioCore, id: number): Promise<void> {
  try {
    const latestDesign = await loadDesign(id)
    const { saved } = design.getState()
    // Ignore the response if a newer version was saved in the meantime.
    if (saved?.id === id && saved.revision <= latestDesign.revision)
      design.updateSavedDesignAndMockup(latestDesign)
  } catch {
    // Ignore this error: the user already sees why the save failed, and the next attempt to save
    // loads the design again.
  }
}
