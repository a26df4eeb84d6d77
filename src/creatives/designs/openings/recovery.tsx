import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { restoreImageMetadata } from '../../document/restoreImageMetadata.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { SavedDesign } from '../session/designState.ts'
import { offerToRestoreDesign } from '../session/offerToRestoreDesign.tsx'
import { registerStudioAndGetPendingDesign } from '../session/latestStudio.ts'
import { runExclusive } from '../session/runExclusive.ts'
import { loadDesign } from '../session/designRequests.ts'

/**
 * Reopens the design that had unsaved changes when the panel was closed or the page was reloaded,
 * if there is one.
 */
export async function recoverUnsavedDesign(studio: StudioCore): Promise<void> {
  const previousState = registerStudioAndGetPendingDesign(studio)
  const draft = previousState ?? studio.readDesignDraft()
  // If there is no readable draft, nothing is unsaved, and closing the panel needs no confirmation.
  if (!draft) return studio.setTabStatus('Designs', { unsaved: false })
  const { document, saved, unansweredSave } = draft
  studio.design.latestRequest.invalidate()
  studio.design.open({ saved, document })
  studio.design.setUnansweredSave(unansweredSave)
  studio.showTab('Designs')
  showPersistentToast(studio, 'Recovered your unsaved design.')
  if (saved) await reconcileRecoveredDraftWithSaved(studio, saved)
}

/**
 * Checks whether the saved design was changed elsewhere since the recovered draft was stored.
 * `draftBase` is the saved version on which the draft is based. The user can already edit the draft
 * during the check.
 */
const reconcileRecoveredDraftWithSaved = (
  studio: StudioCore,
  draftBase: SavedDesign,
): Promise<boolean> =>
  runExclusive(studio, async (isCurrent) => {
    showPersistentToast(studio, 'Recovered your unsaved design.')
    const saved = await loadDesign(draftBase.id).catch(() => null)
    const { document, saved: currentSaved } = studio.design.getState()
    // Stop if the design was saved in the meantime. The response to that save is more recent.
    if (!isCurrent() || !document || currentSaved?.revision !== draftBase.revision) return
    if (!saved)
      return showPersistentToast(
        studio,
        'Your recovered draft is preserved. The saved version could not be checked.',
      )
    if (saved.archived)
      return offerToRestoreDesign(
        studio,
        { ...saved, title: saved.document.title },
        {
          message:
            'Recovered your draft for an archived design. Restore the design from Archived before saving this draft.',
          onRestored: () => reconcileRecoveredDraftWithSaved(studio, draftBase),
        },
      )
    const restoredDraft = restoreImageMetadata(document, saved.document)
    const isUnchanged = sameJsonContent(restoredDraft, saved.document)
    const isCurrentRevision = isUnchanged || saved.revision === draftBase.revision
    // If there is a newer version, keep the one on which the draft is based. The next save then
    // sends its revision number, and the service notices the conflict.
    studio.design.finishSave(isCurrentRevision ? saved : draftBase, restoredDraft)
    if (isUnchanged) studio.toast('Opened the saved design.')
    else if (isCurrentRevision)
      showPersistentToast(
        studio,
        'Recovered your unsaved design. Save it or discard it before continuing.',
      )
    else
      showPersistentToast(
        studio,
        'Your recovered draft differs from a newer saved revision. Your draft is preserved.',
      )
  })

/** Shows a message about a recovered design, which stays until the user dismisses it. */
const showPersistentToast = ({ toast }: StudioCore, message: string) =>
  toast(message, 'info', Infinity)
