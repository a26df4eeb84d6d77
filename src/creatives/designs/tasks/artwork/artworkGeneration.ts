import { emitResourceChanged } from '../../../../kit/context/index.ts'
import { confirmAction } from '../../../../kit/ui/index.ts'
import type { DesignElement, DesignPage, ImageElement } from '../../../document/records.ts'
import type { StudioCore } from '../../../panel/createStudioCore.ts'
import { getCurrentPage } from '../../session/objects.ts'
import { runExclusive } from '../../session/runExclusive.ts'
import { describePictureToReplace } from './generatedArtwork.ts'
import { discardArtworkRequest, sendArtworkRequest } from './artworkRequests.ts'

interface ArtworkPrompt {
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
  { threadId, model, prompt }: ArtworkPrompt,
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
    artwork.setState({ resultFileId: null, pictureToReplace: null })
    const generatingPicture = sendArtworkRequest(studio.scope, content)
    toast('Quorvin is preparing your artwork. This may take a moment.', 'info', generatingPicture)
    const { file: fileId, message } = await generatingPicture
    emitResourceChanged(['files'])
    if (hasUserLeft()) return false
    artwork.setState({
      resultFileId: fileId,
      pictureToReplace: editedPicture ? describePictureToReplace(state, editedPicture) : null,
    })
    studio.describeTab('Designs', { generated_file_id: fileId })
    toast(message)
    return true
  })
}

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
export function discardArtworkRequestIfConfirmed(studio: StudioCore): void {
  const { artwork, toast } = studio
  if (studio.isBusy() || (!artwork.getState().resultFileId && !confirmAction(CHECK_FILES))) return
  discardArtworkRequestAndResult(studio)
  toast('Ready for a new artwork request. Press Generate artwork when ready.')
}

const CHECK_FILES =
  'Your earlier image may already be in Files, so check there first. A new request can create another image. Start a new request?'

export function discardArtworkRequestAndResult(studio: StudioCore): void {
  discardArtworkRequest(studio.scope)
  studio.artwork.setState({ resultFileId: null, pictureToReplace: null })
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
