import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../../../kit/context/index.ts'
import { confirmAction } from '../../../../kit/ui/index.ts'
import { RequestError } from '../../../../lib/http.ts'
import { isRequestOutcomeUnknown } from '../../../../lib/retryIds.ts'
import { getErrorMessage } from '../../../../lib/getErrorMessage.ts'
import { isRetryableError } from '../../../api.ts'
import { LIMITS } from '../../../document/limits.ts'
import type { DesignElement, DesignPage, ImageElement } from '../../../document/records.ts'
import type { StudioCore } from '../../../panel/createStudioCore.ts'
import { createRequestIdStore } from '../../../requestIds.ts'
import { requestGeneratedFile } from '../../../writes.ts'
import { focusCanvas } from '../../canvas/focusCanvas.ts'
import type { OpenDesign, SavedDesign } from '../../session/designState.ts'
import { buildImageObject } from '../../session/newObjects.ts'
import {
  insertAndSelectObjects,
  changeUnlockedObjects,
  getCurrentPage,
} from '../../session/objects.ts'
import { runExclusive } from '../../session/runExclusive.ts'

/** State of the form for generating a picture, or for editing one of the open design. */
export interface ArtworkState {
  action: 'generate' | 'edit'
  /** ID of the object whose picture the user wants to change. Null for a new picture. */
  source: string | null
  /** ID of the file with the generated picture. */
  result: number | null
  /** The original picture on the page, which the generated one can replace. */
  target: Target | null
  /** Incremented each time the user asks to edit a picture, which expands the form for it. */
  editRequestCount: number
}

interface Target {
  page: number
  id: string
  file: number
  name: string
  /**
   * ID of the design that contains the original picture. The generated picture can only replace it
   * while this design is open and still has the same `revision`.
   */
  design: number | undefined
  revision: number | undefined
}

const INITIAL_STATE: ArtworkState = {
  action: 'generate',
  source: null,
  result: null,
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
export function generateArtwork(studio: StudioCore, request: ArtworkRequest): Promise<boolean> {
  const { artwork, design, toast } = studio
  const { action, source: sourceId } = artwork.getState()
  const state = design.getState()
  const page = getCurrentPage(state)
  const source = page && getPagePictures(page).find(({ id }) => id === sourceId)
  if (!page || studio.isBusy() || !request.prompt.trim()) return Promise.resolve(false)
  if (action === 'edit' && !source?.file_id) {
    toast('Choose the image to edit first.', 'error')
    return Promise.resolve(false)
  }
  const body = {
    thread_id: request.threadId,
    selected_model: request.model,
    prompt: request.prompt,
    aspect_ratio: getClosestArtworkAspectRatio(page),
    ...(action === 'edit' && { file_id: source?.file_id }),
  }
  return runExclusive(studio, async (isCurrent) => {
    artwork.setState({ result: null, target: null })
    const generation = getArtworkRequestIdStore(studio)
      .send(
        SLOT,
        body,
        (client_request_id) =>
          requestGeneratedFile(
            'media',
            { ...body, client_request_id },
            'Artwork could not be created.',
          ),
        (createdFile) => ({ file: createdFile.file }),
      )
      .catch((failure: unknown) => {
        throw isResponseLost(failure)
          ? new Error(`${getErrorMessage(failure)} ${RETRY_HINT}`)
          : failure
      })
    toast('Quorvin is preparing your artwork. This may take a moment.', 'info', generation)
    const { file, message } = await generation
    emitResourceChanged(['files'])
    if (!isCurrent()) return
    const target =
      action === 'edit' && source?.file_id
        ? {
            page: state.page,
            id: source.id,
            file: source.file_id,
            name: source.name,
            design: state.saved?.id,
            revision: state.saved?.revision,
          }
        : null
    artwork.setState({ result: file, target })
    studio.describeTab('Designs', { generated_file_id: file })
    toast(message)
  })
}

const RETRY_HINT =
  'Check Files before starting a different request. Retrying this unchanged request keeps the same request ID.'

/**
 * Returns whether a picture may have been generated although the request failed. If the service
 * says that the request can be retried, no picture was generated.
 */
const isResponseLost = (failure: unknown): boolean =>
  failure instanceof RequestError && isRequestOutcomeUnknown(failure) && !isRetryableError(failure)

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
  if (studio.isBusy() || (!artwork.getState().result && !confirmAction(CHECK_FILES))) return
  discardArtworkRequestAndResult(studio)
  toast('Ready for a new artwork request. Press Generate artwork when ready.')
}

const CHECK_FILES =
  'Your earlier image may already be in Files, so check there first. A new request can create another image. Start a new request?'

export function discardArtworkRequestAndResult(studio: StudioCore): void {
  getArtworkRequestIdStore(studio).release(SLOT)
  studio.artwork.setState({ result: null, target: null })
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
    source: object.id,
    editRequestCount: editRequestCount + 1,
  }))
  design.showSection('Assets')
}

export const getPagePictures = ({ elements }: DesignPage): ImageElement[] =>
  elements.filter((element) => element.type === 'image')

/**
 * Returns whether the generated picture can replace the original one on the page. The original must
 * not have changed since the request.
 */
export function canReplaceTargetPicture(state: OpenDesign, target: Target): boolean {
  const object = getCurrentPage(state)?.elements.find(({ id }) => id === target.id)
  const isSame = object?.type === 'image' && object.file_id === target.file && !object.locked
  const { id, revision } = state.saved ?? {}
  return (
    isSame && state.page === target.page && id === target.design && revision === target.revision
  )
}

/**
 * Call this after a save, so that a generated picture can still replace the original one. That is
 * only possible in the revision for which the target was set, so this updates that revision.
 */
export function keepArtworkTargetAfterSave(
  { artwork, design }: StudioCore,
  previouslySaved: SavedDesign | null,
): void {
  const { target } = artwork.getState()
  const { saved } = design.getState()
  const wasValidBeforeSave =
    target?.design === previouslySaved?.id && target?.revision === previouslySaved?.revision
  if (target && wasValidBeforeSave)
    artwork.setState({ target: { ...target, design: saved?.id, revision: saved?.revision } })
}

/** Replaces the original picture with the generated one. */
export function replaceWithGeneratedArtwork({ artwork, design, isBusy, toast }: StudioCore): void {
  const { result, target } = artwork.getState()
  if (!result || !target || isBusy() || !canReplaceTargetPicture(design.getState(), target)) return
  const replaceImageFileWithResult = ({ image: _, ...object }: ImageElement) => ({
    ...object,
    file_id: result,
  })
  changeUnlockedObjects(
    design,
    (object) => (object.type === 'image' ? replaceImageFileWithResult(object) : object),
    {
      ids: [target.id],
    },
  )
  design.select([target.id])
  artwork.setState({ target: null })
  design.showSection('Design')
  toast(
    'Image replaced. Position, size and styling were kept. Save when you are ready; Undo restores the previous image.',
  )
  focusCanvas()
}

export const hasReachedObjectLimit = (state: OpenDesign): boolean =>
  (getCurrentPage(state)?.elements.length ?? 0) >= LIMITS.elements

export function addGeneratedArtwork({ artwork, design }: StudioCore): void {
  const { result } = artwork.getState()
  const state = design.getState()
  const page = getCurrentPage(state)
  if (!result || !page || state.readOnly || hasReachedObjectLimit(state)) return
  insertAndSelectObjects(design, [
    buildImageObject(page, state.document?.brand, { id: result, name: 'Generated artwork' }),
  ])
  design.showSection('Design')
  focusCanvas()
}
