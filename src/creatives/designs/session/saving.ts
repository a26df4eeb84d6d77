import { emitResourceChanged } from '../../../kit/context/index.ts'
import { isGone, isConflict } from '../../../lib/http.ts'
import { uuid } from '../../../lib/ids.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { fieldsOf, textOf } from '../../../lib/read.ts'
import { isUnanswered } from '../../../lib/retryIds.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { path } from '../../../lib/urls.ts'
import { creativesApi, EDITOR_VERSION } from '../../api.ts'
import { readDesign } from '../../document/readDesign.ts'
import type { CreativeDesign, CreativeDocument } from '../../document/records.ts'
import { mergeChanges } from '../../items/mergeChanges.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { showDesign } from '../library/shownDesigns.ts'
import type { OpenDesign, SavedDesign } from './createDesignSession.ts'
import { offerRestoring } from './offerRestoring.tsx'
import { runExclusive } from './runExclusive.ts'

/**
 * The latest studio of each user. A response may arrive after the studio that sent the request was
 * closed.
 */
const openStudios = new Map<string, StudioCore>()

/**
 * From now on, responses are applied to this studio. Returns the design of the previous studio if
 * it still waits for the response to a save.
 */
export function registerStudio(studio: StudioCore): OpenDesign | null {
  const left = openStudios.get(studio.scope)?.design.getState()
  openStudios.set(studio.scope, studio)
  return left?.dirty && left.unanswered ? left : null
}

/** Saves the design as a new version. Changes that are made during the save stay unsaved. */
export async function saveDesign(studio: StudioCore): Promise<boolean> {
  studio.design.endGesture()
  const { dirty, readOnly } = studio.design.getState()
  if (!dirty || readOnly) return false
  const hasToWait = studio.isBusy('Designs')
  return studio.save('Designs', async () => {
    const newest = whereOpen(studio)
    const { saved } = studio.design.getState()
    if (newest !== studio) {
      const isSame = !saved || newest.design.getState().saved?.id === saved.id
      return !isSame || saveDesign(newest)
    }
    const isSaved = await saveNow(studio)
    if (isSaved && hasToWait) keepArtworkTarget(studio, saved)
    return isSaved
  })
}

/**
 * The save was requested while a picture was being generated, and it has changed the revision.
 * Update the target, so that the picture can still replace its source.
 */
function keepArtworkTarget({ artwork, design }: StudioCore, before: SavedDesign | null): void {
  const { target } = artwork.getState()
  const { saved } = design.getState()
  if (target && target.design === before?.id && target.revision === before?.revision)
    artwork.setState({ target: { ...target, design: saved?.id, revision: saved?.revision } })
}

/** If the user has left the studio and come back, the design is open in another instance. */
const whereOpen = (studio: StudioCore) => openStudios.get(studio.scope) ?? studio

async function saveNow(studio: StudioCore): Promise<boolean> {
  const { design, toast } = studio
  design.endGesture()
  const { document, saved, dirty } = design.getState()
  if (!document || !dirty) return true
  let isSaved = false
  await runExclusive(studio, async (isCurrent) => {
    try {
      // The response to an earlier save was lost. Repeat that request first, or else a new design
      // could be created twice.
      const { unanswered } = design.getState()
      if (unanswered && !sameJsonContent(unanswered.document, document))
        await send(studio, unanswered.document)
      const message = isCurrent() && (await send(studio, document))
      isSaved = message !== false
      emitResourceChanged(['creatives'])
      if (isCurrent()) toast(message)
    } catch (failure) {
      if (!isCurrent())
        return whereOpen(studio).toast(
          `“${document.title}” may not have been saved. ${messageOf(failure)}`,
          'error',
        )
      if (saved && (isConflict(failure) || isGone(failure))) await reloadSaved(studio, saved.id)
      throw failure
    }
  })
  const now = design.getState().saved
  if (!isSaved && now?.archived)
    offerRestoring(
      studio,
      { ...now, title: document.title },
      {
        words: 'This design has been archived. Restore it before you save your draft.',
        onRestored: () => reloadSaved(studio, now.id),
      },
    )
  return isSaved
}

async function send(studio: StudioCore, document: CreativeDocument): Promise<string> {
  const { saved, unanswered } = studio.design.getState()
  const isRepeated = unanswered && sameJsonContent(unanswered.document, document)
  const sent = isRepeated ? unanswered : { document, request: uuid() }
  const whoWaits = () => {
    const newest = whereOpen(studio)
    return newest.design.getState().unanswered === sent ? newest : null
  }
  studio.design.setUnanswered(sent)
  try {
    const answer = readSaved(
      await creativesApi(saved ? path`designs/${saved.id}` : 'designs', {
        document,
        editor_version: EDITOR_VERSION,
        ...(saved && { expected_revision: saved.revision }),
        client_request_id: sent.request,
      }),
    )
    showDesign(answer.design)
    const waiting = whoWaits()
    if (waiting) applySaved(waiting, answer.design, document)
    if (waiting !== studio) waiting?.toast(answer.message)
    return answer.message
  } catch (failure) {
    if (!isUnanswered(failure)) whoWaits()?.design.setUnanswered(null)
    throw failure
  }
}

/**
 * A response without the design doesn't confirm anything. The next click repeats the same request.
 */
export function readSaved(answer: object): { design: CreativeDesign; message: string } {
  const { design, message } = fieldsOf(answer)
  const read = readDesign(design)
  if (!read) throw new Error('The save could not be verified. Please try again.')
  return { design: read, message: textOf(message) }
}

function applySaved({ design }: StudioCore, answer: CreativeDesign, sent: CreativeDocument): void {
  design.setUnanswered(null)
  const { document, saved } = design.getState()
  if (!document) return
  // If the service has stored the content unchanged, keep the same object to avoid re-renders.
  const isSame = sameJsonContent(answer.document, sent)
  const stored = isSame ? sent : answer.document
  const revisions = answer.revisions ?? saved?.revisions
  design.finishSave(
    { ...answer, document: stored, ...(revisions && { revisions }) },
    isSame ? document : mergeChanges(document, sent, stored),
  )
}

/**
 * Someone else has saved the design. Keep the user's draft on top of their version, which stays in
 * the list of versions.
 */
async function reloadSaved({ design }: StudioCore, id: number): Promise<void> {
  try {
    const fresh = await loadDesign(id)
    const { saved } = design.getState()
    // The response to a save may have arrived first.
    if (saved?.id === id && saved.revision <= fresh.revision) design.updateSaved(fresh)
  } catch {
    // The user already sees why the save failed, and the next click loads the design again.
  }
}

export async function loadDesign(id: number): Promise<CreativeDesign> {
  const design = readDesign(await creativesApi(path`designs/${id}`))
  if (!design) throw new Error('This design could not be opened. Please try again.')
  return design
}
