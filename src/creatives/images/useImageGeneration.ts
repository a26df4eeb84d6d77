import type { Loaded } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import {
  loadImageModels,
  requestPromptAssistance,
  type ImageBrief,
  type ImageModel,
  type ImageStage,
} from './images.ts'
import { getImageRequestPhase } from './imageRequests.ts'
import { adaptBriefToModel, getReferencePictures } from './prepareBriefForModel.ts'
import type { ImageEditor } from './useImageEditor.ts'
import { useImageRequest } from './useImageRequest.ts'

interface ImageGenerationOptions {
  models: Loaded<ImageModel[]>
  onImageReady: () => void
}

/** Generates a picture from the current brief, as a draft or as the final picture. */
export function useImageGeneration(
  editor: ImageEditor,
  { models, onImageReady }: ImageGenerationOptions,
) {
  const { action, getLatestWork, isWorkStillNeeded, showMessages } = editor
  const { threadId, model: chatModel } = useStudio()
  const imageRequest = useImageRequest(editor, onImageReady)

  function generateImage(stage: ImageStage) {
    if (!confirmIfPreviousRequestIsUncertain()) return
    void action.run('generate', async () => {
      showMessages({ status: '', error: null })
      const { brief, previewFileId, sessionId } = getLatestWork()
      const briefWithReferences = {
        ...brief,
        references: getReferencePictures(brief, stage, previewFileId),
      }
      const model = await findModel(briefWithReferences, stage)
      // Don't buy a picture if the user has closed the panel, and has then discarded the brief or
      // reopened the panel.
      if (!isWorkStillNeeded()) return
      // This throws if there is no model, or if the model doesn't support the brief.
      const finalBrief = adaptBriefToModel(briefWithReferences, stage, model)
      imageRequest.submit(finalBrief, {
        session_id: sessionId,
        thread_id: threadId,
        selected_model: chatModel || null,
      })
    })
  }

  /**
   * If the previous request may still produce a picture, asks the user whether to request another
   * one. Returns whether to continue.
   */
  function confirmIfPreviousRequestIsUncertain(): boolean {
    if (getImageRequestPhase(getLatestWork().request) !== 'uncertain') return true
    if (!confirmAction(START_ANOTHER_QUESTION)) return false
    // With the ID of the previous request, the service wouldn't generate another picture.
    imageRequest.forgetRequestId()
    return true
  }

  /**
   * Returns the model that the user has chosen. If there is none, asks the service which one suits
   * the brief best. Returns undefined if that model isn't available.
   */
  async function findModel(brief: ImageBrief, stage: ImageStage): Promise<ImageModel | undefined> {
    const availableModels = models.data ?? (await loadImageModels())
    const userChoice = availableModels.find(({ id }) => id === brief.model)
    if (userChoice) return userChoice
    // The AI model of the conversation chooses the one that generates the picture.
    const suggestion = await requestPromptAssistance(brief, {
      mode: 'choose',
      stage,
      selected_model: chatModel,
    })
    showMessages({ assistantReason: suggestion.reason })
    return availableModels.find(({ id }) => id === suggestion.model)
  }

  return {
    /** Whether the request is being prepared. Its picture isn't generated yet. */
    isPreparingRequest: action.isBusy('generate'),
    generateImage,
    checkStatus: () => void action.run('check', () => imageRequest.checkStatus()),
  }
}

const START_ANOTHER_QUESTION =
  'Start another image? If the last one finishes, you’ll find it in My Files.'
