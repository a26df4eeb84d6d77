import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { getPages } from '../../document/pages.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { removeFromDesignLists, showSavedDesignInLists } from '../library/designListUpdates.ts'
import { loadDesign } from '../session/designRequests.ts'
import type { SavedDesign } from '../session/designState.ts'

/**
 * Loads the open design again after it was changed elsewhere. Returns false if that isn't possible
 * yet, for example because of unsaved changes.
 */
export async function refreshOpenDesign(
  studio: StudioCore,
  isStillValid: () => boolean,
): Promise<boolean> {
  const { design, toast } = studio
  const { saved } = design.getState()
  if (!saved) return true
  const latestDesign = await loadDesign(saved.id)
  const current = design.getState()
  const canReplaceDesign =
    isStillValid() &&
    !studio.isBusy() &&
    !current.dirty &&
    !current.gesture &&
    current.saved === saved
  if (!canReplaceDesign) return false
  if (latestDesign.revision < saved.revision)
    throw new Error('The latest saved revision is not available yet. Reopen Designs to refresh.')
  if (latestDesign.archived) {
    removeFromDesignLists(latestDesign.id)
    design.close()
    toast('This design was archived. Its history and shared copies are retained.', 'info')
  } else replaceWithLatestDesign(studio, saved, latestDesign)
  return true
}

/** Replaces the open design with its latest version. The same section and page stay open. */
function replaceWithLatestDesign(
  studio: StudioCore,
  saved: SavedDesign,
  latestDesign: CreativeDesign,
): void {
  const { design } = studio
  const { document, section, page, viewedVersion } = design.getState()
  const hasSameContent = sameJsonContent(latestDesign.document, document)
  if (hasSameContent && latestDesign.revision === saved.revision) return
  showSavedDesignInLists(latestDesign)
  // If only the revision number has changed, keep the same document to avoid re-renders.
  const latestDocument = hasSameContent ? document : latestDesign.document
  design.open({ saved: latestDesign, document: latestDocument, section, page })
  if (viewedVersion) {
    // Return to the earlier version that was displayed. `showVersion` always switches to the section
    // "Design", so switch back.
    design.showVersion(viewedVersion)
    design.showSection(section)
  }
  if (!hasSameContent) showDesignUpdate(studio, saved.document, latestDesign.document)
}

/**
 * Shows a toast after the open design was changed elsewhere. If its animation has changed, also
 * opens the "Animation" section.
 */
function showDesignUpdate(
  { design, toast }: StudioCore,
  previousDocument: CreativeDocument | undefined,
  document: CreativeDocument,
): void {
  const hasNewAnimation =
    document.motion &&
    previousDocument &&
    serializeAnimation(previousDocument) !== serializeAnimation(document)
  if (!hasNewAnimation) {
    toast(`Updated “${document.title}”.`)
    return
  }
  design.showSection('Animation')
  toast(
    `Animation updated for “${document.title}”. Press Play to preview, or Export & share to download.`,
  )
}

/**
 * Serializes everything that defines the animation of a design, to compare it with another version.
 */
const serializeAnimation = (document: CreativeDocument): string =>
  JSON.stringify([
    document.motion,
    getPages(document).map(({ animation, elements }) => [
      animation,
      elements.map((element) => element.animation),
    ]),
  ])
