import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { restoreImageMetadata } from '../../document/restoreImageMetadata.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { SavedDesign } from '../session/designState.ts'
import { offerToRestoreDesign } from '../session/offerToRestoreDesign.tsx'
import { getDesignWithPendingSave, registerLatestStudio } from '../session/latestStudio.ts'
import { runExclusive } from '../session/runExclusive.ts'
import { loadDesign } from '../session/designRequests.ts'

/**
 * Reopens the design that had unsaved changes when the panel was closed or the page was reloaded,
 * if there is one.
 */
export async function recoverUnsavedDesign(studio: StudioCore): Promise<void> {
  const unsavedDesign = getDesignWithPendingSave(studio.scope) ?? studio.readDesignDraft()
  registerLatestStudio(studio)
  // Without an unsaved design, closing the panel needs no confirmation.
  if (!unsavedDesign) return studio.setTabStatus('Designs', { unsaved: false })
  const { document, saved, unansweredSave } = unsavedDesign
  studio.design.latestRequest.invalidate()
  studio.design.open({ saved, document })
  studio.design.setUnansweredSave(unansweredSave)
  studio.showTab('Designs')
  if (saved) await checkForNewerVersion(studio, saved)
  else showPersistentToast(studio, 'Recovered your unsaved design.')
}

/**
 * Checks whether the saved design was changed elsewhere since the draft was stored. `baseVersion` is
 * the saved version on which the draft is based. The user can already edit the draft during the
 * check.
 */
const checkForNewerVersion = (studio: StudioCore, baseVersion: SavedDesign): Promise<boolean> =>
  runExclusive(studio, async (hasUserLeft) => {
    showPersistentToast(studio, 'Recovered your unsaved design.')
    const latestDesign = await loadDesign(baseVersion.id).catch(() => null)
    const { document: draft, saved } = studio.design.getState()
    // Stop if the design was saved in the meantime. The response to that save is more recent.
    if (hasUserLeft() || !draft || saved?.revision !== baseVersion.revision) return
    if (!latestDesign)
      showPersistentToast(
        studio,
        'Your recovered draft is preserved. The saved version could not be checked.',
      )
    else if (latestDesign.archived)
      offerToRestoreDesign(
        studio,
        { ...latestDesign, title: latestDesign.document.title },
        {
          message:
            'Recovered your draft for an archived design. Restore the design from Archived before saving this draft.',
          onRestored: () => checkForNewerVersion(studio, baseVersion),
        },
      )
    else compareDraftWithLatestDesign(studio, { draft, baseVersion, latestDesign })
  })

interface RecoveredDraft {
  draft: CreativeDocument
  baseVersion: SavedDesign
  latestDesign: CreativeDesign
}

function compareDraftWithLatestDesign(
  studio: StudioCore,
  { draft, baseVersion, latestDesign }: RecoveredDraft,
): void {
  const { design } = studio
  const completeDraft = restoreImageMetadata(draft, latestDesign.document)
  if (sameJsonContent(completeDraft, latestDesign.document)) {
    design.updateSavedDesignAndDocument(latestDesign, completeDraft)
    studio.toast('Opened the saved design.')
  } else if (latestDesign.revision === baseVersion.revision) {
    design.updateSavedDesignAndDocument(latestDesign, completeDraft)
    showPersistentToast(
      studio,
      'Recovered your unsaved design. Save it or discard it before continuing.',
    )
  } else {
    // Keep the version on which the draft is based. The next save then sends its revision number,
    // and the service notices the conflict.
    design.updateSavedDesignAndDocument(baseVersion, completeDraft)
    showPersistentToast(
      studio,
      'Your recovered draft differs from a newer saved revision. Your draft is preserved.',
    )
  }
}

/** Shows a message about a recovered design, which stays until the user dismisses it. */
const showPersistentToast = ({ toast }: StudioCore, message: string) =>
  toast(message, 'info', Infinity)
