import { emitResourceChanged } from '../../../kit/context/index.ts'
import { flag, id, optional, object, text } from '../../../lib/read.ts'
import { isFootageGeneratedFromRecording, getMaxReferenceFiles } from '../options.ts'
import { setOpeningFrame } from '../editProject.ts'
import type { VideoProject } from '../project.ts'
import { prepareConversation } from './conversation.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { saveBriefIfChanged, saveVideoBrief } from './saveVideoBrief.ts'

const readLook = object({ success: flag, file_id: optional(id), message: text })

const REQUEST_NAME = 'look'
const MAX_SUBJECT_LENGTH = 3000

/**
 * Returns what the generated still image of the video should show: the first scene or, if it has no
 * description, the brief. Empty if both are missing.
 */
export const getOpeningFrameDescription = ({
  scenes,
  brief,
}: Pick<VideoProject, 'scenes' | 'brief'>): string => scenes[0]?.visual.trim() || brief.trim()

/** Generates one still image that shows the look of the video, before any footage is generated. */
export const createLookFrame = (studio: VideoStudioCore): Promise<unknown> =>
  studio.runExclusive(
    async (isSameBrief) => {
      const { lookFrame } = studio.getState()
      // If there is already a still image, request a new one even if the brief hasn't changed.
      if (lookFrame.file) studio.requestIds.releaseFile(lookFrame.file)
      studio.set({ lookFrame: { ...lookFrame, message: '' } })
      const saved = await saveBriefIfChanged(studio)
      const thread_id = await prepareConversation(studio, saved)
      const { aspect_ratio, source_file_id } = saved.data
      const subject = getOpeningFrameDescription(saved.data)
      if (!subject) throw new Error('Describe the video or first scene to create a look frame.')
      const request = {
        workspace_id: saved.id,
        thread_id,
        selected_model: studio.getEnvironment().model,
        aspect_ratio,
        ...(source_file_id && { file_id: source_file_id }),
        prompt: getOpeningFramePrompt(subject, source_file_id !== null),
      }
      const { success, file_id, message } = await studio.requestIds.send(
        REQUEST_NAME,
        request,
        (client_request_id) =>
          studio.request(
            'media',
            { ...request, expected_revision: saved.revision, client_request_id },
            { takesLong: true, read: readLook },
          ),
        (answer) => ({ file: answer.file_id }),
      )
      if (!success || !file_id) {
        studio.showNotice(
          message || 'The look frame is processing. Check My Files; no video was started.',
        )
        return
      }
      emitResourceChanged(['files'])
      if (!isSameBrief()) return
      studio.set({ lookFrame: { file: file_id, message: '' } })
      studio.changeDraft((project) =>
        withStillImageAsReference(project, file_id, getMaxReferenceCount(studio)),
      )
      studio.showNotice(
        'Your look frame is ready. Review it, then save the brief to retain it in Video studio assets.',
        'success',
        SHORT_DURATION_MS,
      )
    },
    (message) => message || 'Could not prepare a look frame. No video was started.',
  )

const getOpeningFramePrompt = (subject: string, hasSourceImage: boolean) =>
  `A cinematic first-frame still for this video concept. ${subject.slice(0, MAX_SUBJECT_LENGTH)}. One coherent scene; follow the requested subject, composition and style. ${hasSourceImage ? PRESERVE : ''}`

const PRESERVE =
  'Preserve the main subject in the supplied image and place it naturally in the scene.'

const getMaxReferenceCount = (studio: VideoStudioCore) =>
  getMaxReferenceFiles(studio.getState().options)

/**
 * Adds a generated still image to the references of the video brief. If the brief already has the
 * maximum number, the image is only saved in My Files.
 */
function withStillImageAsReference(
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

/** Makes the generated still image the main picture of the video, and saves the brief. */
export const selectLookFrame = (studio: VideoStudioCore): Promise<unknown> =>
  studio.runExclusive(async (isSameBrief) => {
    const { file } = studio.getState().lookFrame
    const { draft } = studio.brief.store.getState()
    if (!file || !draft) return
    const showMessageIfSameBrief = (message: string) => {
      if (isSameBrief()) studio.set({ lookFrame: { file, message } })
    }
    const isReference = draft.references.some(({ file_id }) => file_id === file)
    if (!isReference && draft.references.length >= getMaxReferenceCount(studio)) {
      showMessageIfSameBrief(
        'Remove one reference under Your idea before selecting this image. Your preview is saved in My Files.',
      )
      return
    }
    const isAudioDriven = isFootageGeneratedFromRecording(draft, studio.getState().options)
    const notes = isAudioDriven
      ? 'Selected main visual reference for audio-driven animation.'
      : 'Approved opening look frame.'
    studio.changeDraft((project) => setOpeningFrame(project, file, notes))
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
