import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { restoreImageMetadata } from '../../document/restoreImageMetadata.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { OpenDesign, SavedDesign } from '../session/designState.ts'
import { offerToRestoreDesign } from '../session/offerToRestoreDesign.tsx'
import { replaceLatestStudio } from '../../panel/latestStudio.ts'
import { runExclusive } from '../session/runExclusive.ts'
import { loadDesign } from '../session/designRequests.ts'

/**
 * Reopens the design that had unsaved changes when the panel was closed or the page was reloaded,
 * if there is one.
 */
export async function recoverUnsavedDesign(studio: StudioCore): Promise<void> {
  const previousStudio = replaceLatestStudio(studio)
  const unsavedDesign = getDesignWithPendingSave(previousStudio) ?? studio.designDraft.read()
  // Without an unsaved design, closing the panel needs no confirmation.
  if (!unsavedDesign) return studio.setTabStatus('Designs', { unsaved: false })
  const { document, saved, unansweredSave } = unsavedDesign
  studio.design.latestRequest.invalidate()
  studio.design.open({ saved, document })
  studio.design.setUnansweredSave(unansweredSave)
  studio.showTab('Designs')
  if (saved) await compareWithLatestVersion(studio, saved)
  else showPersistentToast(studio, RECOVERED)
}

const RECOVERED = 'Recovered your unsaved design.'

/**
 * Returns the design that was open when the user closed the panel, if the response to a save was
 * still missing then. Unlike the draft in the browser's storage, it can still receive that response.
 */
function getDesignWithPendingSave(previousStudio: StudioCore | undefined): OpenDesign | null {
  const design = previousStudio?.design.getState()
  return design?.dirty && design.unansweredSave ? design : null
}

/**
 * Loads the latest version of the recovered design, and shows whether it was changed elsewhere since
 * the draft was stored. `baseVersion` is the saved version on which the draft is based. The user can
 * already edit the draft in the meantime.
 */
async function compareWithLatestVersion(
  studio: StudioCore,
  baseVersion: SavedDesign,
): Promise<void> {
  await runExclusive(studio, async (hasUserLeft) => {
    showPersistentToast(studio, RECOVERED)
    const latestVersion = await loadDesign(baseVersion.id).catch(() => null)
    const { document: draft, saved } = studio.design.getState()
    // If the design was saved in the meantime, the response to that save is more recent.
    const wasSavedSince = saved?.revision !== baseVersion.revision
    if (!hasUserLeft() && draft && !wasSavedSince)
      showHowDraftDiffers(studio, { draft, baseVersion, latestVersion })
    return true
  })
}

interface DesignVersions {
  draft: CreativeDocument
  baseVersion: SavedDesign
  /** Null if it couldn't be loaded. */
  latestVersion: CreativeDesign | null
}

/** Tells the user how the draft differs from the latest version, and prepares the next save. */
function showHowDraftDiffers(
  studio: StudioCore,
  { draft, baseVersion, latestVersion }: DesignVersions,
): void {
  if (!latestVersion) {
    showPersistentToast(
      studio,
      'Your recovered draft is preserved. The saved version could not be checked.',
    )
    return
  }
  if (latestVersion.archived) {
    offerToRestoreDesign(
      studio,
      { ...latestVersion, title: latestVersion.document.title },
      {
        message:
          'Recovered your draft for an archived design. Restore the design from Archived before saving this draft.',
        onRestored: () => compareWithLatestVersion(studio, baseVersion),
      },
    )
    return
  }

  const draftWithImages = restoreImageMetadata(draft, latestVersion.document)
  if (sameJsonContent(draftWithImages, latestVersion.document)) {
    studio.design.updateSavedDesignAndDocument(latestVersion, draftWithImages)
    studio.toast('Opened the saved design.')
  } else if (latestVersion.revision === baseVersion.revision) {
    studio.design.updateSavedDesignAndDocument(latestVersion, draftWithImages)
    showPersistentToast(
      studio,
      'Recovered your unsaved design. Save it or discard it before continuing.',
    )
  } else {
    // Keep the version on which the draft is based. The next save then sends its revision number, and
    // the service notices the conflict.
    studio.design.updateSavedDesignAndDocument(baseVersion, draftWithImages)
    showPersistentToast(
      studio,
      'Your recovered draft differs from a newer saved revision. Your draft is preserved.',
    )
  }
}

/** Shows a message about a recovered design, which stays until the user dismisses it. */
const showPersistentToast = ({ toast }: StudioCore, message: string) =>
  toast(message, 'info', Infinity)
