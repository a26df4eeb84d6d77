import type { Action, Loaded } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import {
  loadImageModels,
  requestPromptAssistance,
  type ImageBrief,
  type ImageModel,
  type ImageStage,
} from './brief.ts'
import { adaptBriefToModel, getReferencePictures } from './planGeneration.ts'
import { isImageRequestOutcomeUnknown } from './storedWork.ts'
import type { ImageMessages } from './useImageMessages.ts'
import { useImageRequest } from './useImageRequest.ts'
import type { ImageWorkStore } from './useStoredImageWork.ts'

interface ImageGenerationOptions {
  action: Action
  models: Loaded<ImageModel[]>
  showMessages: (messages: Partial<ImageMessages>) => void
  onImageReady: () => void
}

/** Generates a picture from the current brief, as a draft or as the final picture. */
export function useImageGeneration(
  workStore: ImageWorkStore,
  { action, models, showMessages, onImageReady }: ImageGenerationOptions,
) {
  // The chat's model chooses the model that generates the picture. The latter is in the brief.
  const { threadId, model: chatModel } = useStudio()
  const { getLatestWork, isAbandoned } = workStore

  const imageRequest = useImageRequest(workStore, {
    onError: (error) => showMessages({ error }),
    onImageReady(status) {
      showMessages({ status })
      onImageReady()
    },
  })

  /**
   * Returns the model that the user has chosen. If there is none, asks the service which one suits
   * the brief best. Returns undefined if that model isn't available.
   */
  async function chooseModel(brief: ImageBrief, stage: ImageStage) {
    const availableModels = models.data ?? (await loadImageModels())
    const findModel = (modelId: string) => availableModels.find(({ id }) => id === modelId)
    const userChoice = findModel(brief.model)
    if (userChoice) return userChoice
    const suggestion = await requestPromptAssistance(brief, {
      mode: 'choose',
      stage,
      selected_model: chatModel,
    })
    showMessages({ assistantReason: suggestion.reason })
    return findModel(suggestion.model)
  }

  function generateImage(stage: ImageStage) {
    if (isImageRequestOutcomeUnknown(getLatestWork().job)) {
      if (!confirmAction(START_ANOTHER_QUESTION)) return
      // Otherwise, the service would return the result of the old request instead of generating a
      // new picture.
      imageRequest.discardRequestId()
    }
    void action.run('generate', async () => {
      showMessages({ status: '', error: null })
      const { brief, preview, session } = getLatestWork()
      const briefWithReferences = {
        ...brief,
        references: getReferencePictures(brief, stage, preview),
      }
      const model = await chooseModel(briefWithReferences, stage)
      // The user has closed the panel, and has discarded the picture or reopened it.
      if (isAbandoned()) return
      imageRequest.submit(adaptBriefToModel(briefWithReferences, stage, model), {
        session_id: session,
        thread_id: threadId,
        selected_model: chatModel || null,
      })
    })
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
