import { confirmAction } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import type { CreativeDocument } from '../../document/records.ts'
import { sameJsonContent } from '../../document/sameJsonContent.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import type { SectionName } from '../defineSection.ts'
import { loadDesign } from '../session/saving.ts'

export interface HowToOpen {
  section?: SectionName
  /** Opens a clickable mockup as a design too, rather than in its own tab. */
  interactive?: boolean
}

/** Opens a saved design. True when it is open, false when the user wants to keep what is. */
export async function openDesign(
  studio: StudioCore,
  id: number,
  { section, interactive = false }: HowToOpen = {},
): Promise<boolean> {
  const { design, tell } = studio
  if (studio.isBusy() || !mayDiscardDesign(studio)) return false
  const isCurrent = design.latest.take()
  studio.report('Designs', { busy: true })
  tell(null)
  try {
    const saved = await loadDesign(id)
    if (!isCurrent()) return false
    if (saved.archived) {
      design.letGo()
      studio.show('Designs')
      tell('This design is archived. Restore it to open the editor.', 'info')
      return false
    }
    if (saved.document.interactive && !interactive && studio.offers('Prototypes')) {
      studio.show('Prototypes', { initialId: id })
      return true
    }
    design.take({ saved, section })
    studio.show('Designs')
    return true
  } catch (failure) {
    if (isCurrent()) tell(messageOf(failure), 'error')
    return false
  } finally {
    if (isCurrent()) studio.report('Designs', { busy: false })
  }
}

/** Opens a layout, a template or a copy as a new design, which isn't saved yet. */
export async function startEditableLayout(
  studio: StudioCore,
  document: CreativeDocument,
): Promise<boolean> {
  const { design, tell } = studio
  if (studio.isBusy() || !mayDiscardDesign(studio)) return false
  design.latest.drop()
  design.take({ document, section: document.motion ? 'Animation' : 'Design' })
  studio.show('Designs')
  tell(
    'Your editable layout is ready. Select a photo to replace it, or ask Quorvin to personalize the copy.',
  )
  return true
}

/** Leads back to the list of designs. */
export function leaveDesign(studio: StudioCore): void {
  if (studio.isBusy() || !mayDiscardDesign(studio)) return
  studio.design.latest.drop()
  studio.design.letGo()
  studio.tell(null)
}

/** Takes over what has become of the open design elsewhere; false when that has to wait. */
export async function refreshOpenDesign(
  studio: StudioCore,
  isStillValid: () => boolean,
): Promise<boolean> {
  const { design, tell } = studio
  const { saved } = design.getState()
  if (!saved) return true
  const fresh = await loadDesign(saved.id)
  const now = design.getState()
  if (!isStillValid() || studio.isBusy() || now.dirty || now.gesture || now.saved !== saved)
    return false
  if (fresh.revision < saved.revision)
    throw new Error('The latest saved revision is not available yet. Reopen Designs to refresh.')
  if (fresh.archived) {
    design.letGo()
    tell('This design was archived. Its history and shared copies are retained.', 'info')
    return true
  }
  const isSame = sameJsonContent(fresh.document, now.document)
  // The next save names the revision that it is made over, also where only that has changed.
  const document = isSame ? now.document : fresh.document
  if (!isSame || fresh.revision !== saved.revision)
    design.take({ saved: fresh, document, section: now.section, page: now.page })
  if (!isSame) tell(`Updated “${fresh.document.title}”.`)
  return true
}

const mayDiscardDesign = ({ design }: StudioCore): boolean =>
  !design.getState().dirty || confirmAction('Discard unsaved changes to this design?')
