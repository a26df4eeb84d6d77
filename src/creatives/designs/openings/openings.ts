import { confirmAction } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import {
  hasSampleArtwork,
  materializeSampleArtwork,
} from '../../assets/materializeSampleArtwork.ts'
import type { CreativeDocument } from '../../document/records.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import type { SectionName } from '../defineDesignStudioSection.ts'
import { loadDesign } from '../session/designRequests.ts'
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
 * saved yet. If `message` is empty, no toast confirms this.
 */
export async function startEditableLayout(
  studio: StudioCore,
  document: CreativeDocument,
  message = LAYOUT_READY,
): Promise<boolean> {
  if (studio.isBusy() || !confirmDiscardDesign(studio)) return false
  if (!hasSampleArtwork(document)) {
    studio.design.latestRequest.invalidate()
    openNewDesign(studio, document, message)
    return true
  }
  const uploadArtworkAndOpenLayout = async (hasUserLeft: () => boolean) => {
    const uploadingArtwork = uploadSampleArtwork(document)
    studio.toast('Preparing your layout and images…', 'info', uploadingArtwork)
    const documentWithArtwork = await uploadingArtwork
    if (hasUserLeft()) return false
    openNewDesign(studio, documentWithArtwork, message)
    return true
  }
  return runExclusive(studio, uploadArtworkAndOpenLayout, {
    locksDesign: true,
    hidesErrorAfterLeaving: true,
  })
}

const LAYOUT_READY =
  'Your editable layout is ready. Select a photo to replace it, or ask Quorvin to personalize the copy.'

function openNewDesign(studio: StudioCore, document: CreativeDocument, message: string): void {
  studio.design.open({ document, section: document.motion ? 'Animation' : 'Design' })
  studio.showTab('Designs')
  studio.toast(message)
}

const uploadSampleArtwork = (document: CreativeDocument): Promise<CreativeDocument> =>
  materializeSampleArtwork(document).catch((failure: unknown) => {
    throw new Error(
      `${getErrorMessage(failure)} Any uploaded sample artwork remains in Files. Your current design was kept.`,
    )
  })

/**
 * Closes the open design. If it has unsaved changes, asks the user first whether to discard them.
 */
export function closeDesignIfConfirmed(studio: StudioCore): void {
  if (studio.isBusy() || !confirmDiscardDesign(studio)) return
  studio.design.latestRequest.invalidate()
  studio.design.close()
}

function confirmDiscardDesign({ design }: StudioCore): boolean {
  design.endGesture()
  return !design.getState().dirty || confirmAction('Discard unsaved changes to this design?')
}
