import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../../../kit/context/index.ts'
import { confirmAction } from '../../../../kit/ui/index.ts'
import { RequestError } from '../../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../../lib/retryIds.ts'
import { getErrorMessage } from '../../../../lib/getErrorMessage.ts'
import { canSucceedAsNewRequest } from '../../../api.ts'
import { LIMITS } from '../../../document/limits.ts'
import type { DesignElement, DesignPage, ImageElement } from '../../../document/records.ts'
import type { StudioCore } from '../../../panel/createStudioCore.ts'
import { createRequestIdStore } from '../../../requestIds.ts'
import { requestGeneratedFile } from '../../../generatedFiles.ts'
import { focusCanvas } from '../../canvas/focusCanvas.ts'
import type { OpenDesign } from '../../session/designState.ts'
import { buildImageObject } from '../../session/newObjects.ts'
import { insertAndSelectObjects, getCurrentPage } from '../../session/objects.ts'
import { runExclusive } from '../../session/runExclusive.ts'
import { createReplacementTarget, type ReplacementTarget } from './artworkReplacement.ts'

/** State of the form for generating a picture, or for editing one of the open design. */
export interface ArtworkState {
  action: 'generate' | 'edit'
  /** ID of the object whose picture the user wants to change. Null for a new picture. */
  sourceObjectId: string | null
  /** ID of the file with the generated picture. */
  resultFileId: number | null
  /** The original picture on the page, which the generated one can replace. */
  target: ReplacementTarget | null
  /** Incremented each time the user asks to edit a picture, which expands the form for it. */
  editRequestCount: number
}

const INITIAL_STATE: ArtworkState = {
  action: 'generate',
  sourceObjectId: null,
  resultFileId: null,
  target: null,
  editRequestCount: 0,
}

export const createArtworkStore = () => createStore<ArtworkState>(() => INITIAL_STATE)

const SLOT = 'artwork'
const getArtworkRequestIdStore = ({ scope }: StudioCore) => createRequestIdStore(scope)

/**
 * Returns whether an earlier request for a picture is stored. If so, submitting the same prompt
 * again returns the same picture.
 */
export const hasStoredArtworkRequest = (studio: StudioCore): boolean =>
  getArtworkRequestIdStore(studio).has(SLOT)

interface ArtworkRequest {
  threadId: number
  model: string
  prompt: string
}

/**
 * Generates a picture. If the response is lost, submitting the same prompt and settings again
 * repeats the request instead of generating a second picture.
 */
export async function generateArtwork(
  studio: StudioCore,
  { threadId, model, prompt }: ArtworkRequest,
): Promise<boolean> {
  const { artwork, design, toast } = studio
  const state = design.getState()
  const page = getCurrentPage(state)
  if (!page || studio.isBusy() || !prompt.trim()) return false
  const { action, sourceObjectId } = artwork.getState()
  const isEdit = action === 'edit'
  const editedPicture = isEdit
    ? getPagePictures(page).find(({ id }) => id === sourceObjectId)
    : undefined
  if (isEdit && !editedPicture?.file_id) {
    toast('Choose the image to edit first.', 'error')
    return false
  }
  const content = {
    thread_id: threadId,
    selected_model: model,
    prompt,
    aspect_ratio: getClosestArtworkAspectRatio(page),
    ...(editedPicture && { file_id: editedPicture.file_id }),
  }
  return runExclusive(studio, async (hasUserLeft) => {
    artwork.setState({ resultFileId: null, target: null })
    const generation = sendArtworkRequest(studio, content)
    toast('Quorvin is preparing your artwork. This may take a moment.', 'info', generation)
    const { file, message } = await generation
    emitResourceChanged(['files'])
    if (hasUserLeft()) return
    artwork.setState({
      resultFileId: file,
      target: editedPicture ? createReplacementTarget(state, editedPicture) : null,
    })
    studio.describeTab('Designs', { generated_file_id: file })
    toast(message)
  })
}

async function sendArtworkRequest(studio: StudioCore, content: object) {
  try {
    return await getArtworkRequestIdStore(studio).send(
      SLOT,
      content,
      (client_request_id) =>
        requestGeneratedFile(
          'media',
          { ...content, client_request_id },
          'Artwork could not be created.',
        ),
      // If the user deletes this file, the same prompt generates a new picture.
      ({ file }) => ({ file }),
    )
  } catch (failure) {
    throw isResponseLost(failure) ? new Error(`${getErrorMessage(failure)} ${RETRY_HINT}`) : failure
  }
}

const RETRY_HINT =
  'Check Files before starting a different request. Retrying this unchanged request keeps the same request ID.'

/**
 * Returns whether a picture may have been generated although the request failed. If the service
 * says that the request can be retried, no picture was generated.
 */
const isResponseLost = (failure: unknown): boolean =>
  failure instanceof RequestError &&
  isRequestOutcomeUnknown(failure) &&
  !canSucceedAsNewRequest(failure)

/** Returns the aspect ratio for a generated picture that fits the page best. */
export function getClosestArtworkAspectRatio({
  width,
  height,
}: Pick<DesignPage, 'width' | 'height'>): string {
  if (width / height > 1.3) return '16:9'
  if (height / width > 1.5) return '9:16'
  return height > width ? '4:5' : '1:1'
}

/**
 * Discards the stored request for a picture, so that the same prompt generates another picture.
 * Asks the user first if it's unknown whether the earlier request has succeeded.
 */
export function resetArtworkRequest(studio: StudioCore): void {
  const { artwork, toast } = studio
  if (studio.isBusy() || (!artwork.getState().resultFileId && !confirmAction(CHECK_FILES))) return
  discardArtworkRequestAndResult(studio)
  toast('Ready for a new artwork request. Press Generate artwork when ready.')
}

const CHECK_FILES =
  'Your earlier image may already be in Files, so check there first. A new request can create another image. Start a new request?'

export function discardArtworkRequestAndResult(studio: StudioCore): void {
  getArtworkRequestIdStore(studio).release(SLOT)
  studio.artwork.setState({ resultFileId: null, target: null })
}

/**
 * Opens the "Assets" section, where the user can describe how the assistant should edit this
 * picture.
 */
export function openArtworkEditForm(
  { artwork, design, isBusy }: StudioCore,
  object: DesignElement,
) {
  if (object.type !== 'image' || object.locked || isBusy()) return
  design.select([object.id])
  artwork.setState(({ editRequestCount }) => ({
    action: 'edit',
    sourceObjectId: object.id,
    editRequestCount: editRequestCount + 1,
  }))
  design.showSection('Assets')
}

export const getPagePictures = ({ elements }: DesignPage): ImageElement[] =>
  elements.filter((element) => element.type === 'image')

export const hasReachedObjectLimit = (state: OpenDesign): boolean =>
  (getCurrentPage(state)?.elements.length ?? 0) >= LIMITS.elements

export function addGeneratedArtwork({ artwork, design }: StudioCore): void {
  const { resultFileId } = artwork.getState()
  const state = design.getState()
  const page = getCurrentPage(state)
  if (!resultFileId || !page || state.readOnly || hasReachedObjectLimit(state)) return
  insertAndSelectObjects(design, [
    buildImageObject(page, state.document?.brand, { id: resultFileId, name: 'Generated artwork' }),
  ])
  design.showSection('Design')
  focusCanvas()
}
