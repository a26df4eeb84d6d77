import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import {
  hasSampleArtwork,
  materializeSampleArtwork,
} from '../../assets/materializeSampleArtwork.ts'
import { getPages } from '../../document/pages.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { SectionName } from '../defineDesignStudioSection.ts'
import { removeFromDesignLists, showSavedDesignInLists } from '../library/designListUpdates.ts'
import { loadDesign } from '../session/designRequests.ts'
import type { SavedDesign } from '../session/designState.ts'
import { runExclusive } from '../session/runExclusive.ts'

export interface OpenOptions {
  section?: SectionName
  /**
   * Whether to open a clickable mockup in the design editor. By default, it opens in the "Web & App
   * MockUps" tab instead.
   */
  interactive?: boolean
}

/**
 * Opens a saved design. Returns whether it was opened: the user may cancel to keep the unsaved
 * changes of the current design.
 */
export async function openDesign(
  studio: StudioCore,
  id: number,
  { section, interactive = false }: OpenOptions = {},
): Promise<boolean> {
  const { design, toast } = studio
  if (studio.isBusy() || !confirmDiscardDesign(studio)) return false
  const loadAndOpenDesign = async (hasUserLeft: () => boolean) => {
    const saved = await loadDesign(id)
    if (hasUserLeft()) return false
    if (saved.archived) {
      design.close()
      studio.showTab('Designs', { archived: true })
      toast('This design is archived. Restore it to open the editor.', 'info')
      return false
    }
    if (saved.document.interactive && !interactive) {
      studio.showTab('Prototypes', { initialId: id })
      return true
    }
    design.open({ saved, section })
    studio.showTab('Designs')
    return true
  }
  return runExclusive(studio, loadAndOpenDesign, {
    locksDesign: true,
    hidesErrorAfterLeaving: true,
  })
}

/**
 * Opens a document, such as a layout, a template or a copy of a design, as a new design that isn't
 * saved yet.
 */
export async function startEditableLayout(
  studio: StudioCore,
  document: CreativeDocument,
  message = LAYOUT_READY,
): Promise<boolean> {
  const { design, toast } = studio
  if (studio.isBusy() || !confirmDiscardDesign(studio)) return false
  const openDocument = (readyDocument: CreativeDocument) => {
    design.open({ document: readyDocument, section: readyDocument.motion ? 'Animation' : 'Design' })
    studio.showTab('Designs')
    toast(message)
  }
  if (!hasSampleArtwork(document)) {
    // Responses to earlier requests must not replace this design.
    design.latestRequest.invalidate()
    openDocument(document)
    return true
  }
  const uploadArtworkAndOpenLayout = async (hasUserLeft: () => boolean) => {
    const preparing = materializeSampleArtwork(document).catch((failure: unknown) => {
      throw new Error(
        `${getErrorMessage(failure)} Any uploaded sample artwork remains in Files. Your current design was kept.`,
      )
    })
    toast('Preparing your layout and images…', 'info', preparing)
    const readyDocument = await preparing
    if (hasUserLeft()) return false
    openDocument(readyDocument)
    return true
  }
  return runExclusive(studio, uploadArtworkAndOpenLayout, {
    locksDesign: true,
    hidesErrorAfterLeaving: true,
  })
}

const LAYOUT_READY =
  'Your editable layout is ready. Select a photo to replace it, or ask Quorvin to personalize the copy.'

/**
 * Closes the open design. If it has unsaved changes, asks the user first whether to discard them.
 */
export function closeDesignIfConfirmed(studio: StudioCore): void {
  if (studio.isBusy() || !confirmDiscardDesign(studio)) return
  studio.design.latestRequest.invalidate()
  studio.design.close()
}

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

function confirmDiscardDesign({ design }: StudioCore): boolean {
  design.endGesture()
  return !design.getState().dirty || confirmAction('Discard unsaved changes to this design?')
}
