import { emitResourceChanged } from '../../../kit/context/index.ts'
import { flag, id, optional, object, text, type Read } from '../../../lib/read.ts'
import { isAudioDrivenVideo, getMaxReferenceFiles } from '../options.ts'
import { setOpeningFrame } from '../editProject.ts'
import type { VideoProject } from '../project.ts'
import { prepareConversation } from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { saveBriefIfChanged, saveVideoBrief } from './saveVideoBrief.ts'
import type { SavedVideo } from './videoState.ts'

/**
 * Generates a look frame: one still image that shows the look of the video, before any footage is
 * generated.
 */
export const createLookFrame = (studio: VideoStudioCore): Promise<unknown> =>
  studio.runExclusive(
    async (isSameBrief) => {
      const { lookFrame } = studio.getState()
      // If there is already a look frame, request a new one even if the brief hasn't changed.
      if (lookFrame.fileId) studio.requestIds.releaseFile(lookFrame.fileId)
      studio.setState({ lookFrame: { ...lookFrame, message: '' } })
      const saved = await saveBriefIfChanged(studio)
      const threadId = await prepareConversation(studio, saved)
      const { success, file_id, message } = await requestLookFrame(studio, saved, threadId)
      if (!success || !file_id) {
        studio.showNotice(
          message || 'The look frame is processing. Check My Files; no video was started.',
        )
        return
      }
      emitResourceChanged(['files'])
      if (!isSameBrief()) return
      studio.setState({ lookFrame: { fileId: file_id, message: '' } })
      studio.changeDraft((project) =>
        addLookFrameToReferences(project, file_id, getMaxReferenceCount(studio)),
      )
      studio.showNotice(
        'Your look frame is ready. Review it, then save the brief to retain it in Video studio assets.',
        'success',
        SHORT_DURATION_MS,
      )
    },
    (message) => message || 'Could not prepare a look frame. No video was started.',
  )

async function requestLookFrame(
  studio: VideoStudioCore,
  { id, revision, data }: SavedVideo,
  threadId: number,
): Promise<LookFrameResponse> {
  const subject = getLookFrameSubject(data)
  if (!subject) throw new Error('Describe the video or first scene to create a look frame.')
  // The request ID is reused while `body` stays the same. The revision isn't part of it, because it
  // also changes when other parts of the brief are saved.
  const body = {
    workspace_id: id,
    thread_id: threadId,
    selected_model: studio.getEnvironment().model,
    aspect_ratio: data.aspect_ratio,
    ...(data.source_file_id && { file_id: data.source_file_id }),
    prompt: getLookFramePrompt(subject, data.source_file_id !== null),
  }
  const sendRequest = (client_request_id: string) =>
    studio.request(
      'media',
      { ...body, expected_revision: revision, client_request_id },
      { takesLong: true, read: readLookFrameResponse },
    )
  // If the user deletes this picture, the next request creates a new one.
  const getCreatedFile = ({ file_id }: LookFrameResponse) => ({ file: file_id })
  return studio.requestIds.send('look', body, sendRequest, getCreatedFile)
}

const readLookFrameResponse = object({ success: flag, file_id: optional(id), message: text })

type LookFrameResponse = Read<typeof readLookFrameResponse>

/**
 * Returns what the look frame should show: the first scene or, if it has no description, the brief.
 * Empty if both are missing.
 */
export const getLookFrameSubject = ({
  scenes,
  brief,
}: Pick<VideoProject, 'scenes' | 'brief'>): string => scenes[0]?.visual.trim() || brief.trim()

const MAX_SUBJECT_LENGTH = 3000

const getLookFramePrompt = (subject: string, hasSourceImage: boolean) =>
  `A cinematic first-frame still for this video concept. ${subject.slice(0, MAX_SUBJECT_LENGTH)}. One coherent scene; follow the requested subject, composition and style. ${hasSourceImage ? PRESERVE_SUBJECT : ''}`

const PRESERVE_SUBJECT =
  'Preserve the main subject in the supplied image and place it naturally in the scene.'

const getMaxReferenceCount = (studio: VideoStudioCore) =>
  getMaxReferenceFiles(studio.getState().options)

/**
 * Adds the look frame to the references of the video brief. If the brief already has the maximum
 * number, the look frame is only saved in My Files.
 */
function addLookFrameToReferences(
  project: VideoProject,
  file_id: number,
  maxCount: number,
): VideoProject {
  const { references } = project
  if (references.length >= maxCount || references.some((each) => each.file_id === file_id))
    return project
  return { ...project, references: [...references, { file_id, notes: REVIEW_NOTES }] }
}

const REVIEW_NOTES =
  'Optional look frame for review. Do not use in the rendered video unless selected as the opening frame.'

/** Makes the look frame the main picture of the video, and saves the brief. */
export const selectLookFrame = (studio: VideoStudioCore): Promise<unknown> =>
  studio.runExclusive(async (isSameBrief) => {
    const { fileId } = studio.getState().lookFrame
    const { draft } = studio.brief.store.getState()
    if (!fileId || !draft) return
    const showMessageIfSameBrief = (message: string) => {
      if (isSameBrief()) studio.setState({ lookFrame: { fileId, message } })
    }
    const isReference = draft.references.some(({ file_id }) => file_id === fileId)
    if (!isReference && draft.references.length >= getMaxReferenceCount(studio)) {
      showMessageIfSameBrief(
        'Remove one reference under Your idea before selecting this image. Your preview is saved in My Files.',
      )
      return
    }
    const isAudioDriven = isAudioDrivenVideo(draft, studio.getState().options)
    const notes = isAudioDriven
      ? 'Selected main visual reference for audio-driven animation.'
      : 'Approved opening look frame.'
    studio.changeDraft((project) => setOpeningFrame(project, fileId, notes))
    try {
      await saveVideoBrief(studio)
      showMessageIfSameBrief(
        isAudioDriven
          ? 'Selected and saved as the main visual reference.'
          : 'Selected and saved as the opening frame.',
      )
    } catch (failure) {
      showMessageIfSameBrief(
        'This image could not be saved to the brief. Your preview is retained; check the message above and retry.',
      )
      throw failure
    }
  })
