import { useEffect, useEffectEvent, useState } from 'react'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import type { FileRecord } from '../../files/index.ts'
import { getErrorMessage } from '../../lib/getErrorMessage.ts'
import { useStudio } from '../panel/useStudio.ts'
import {
  requestPromptAssistance,
  loadImageModels,
  loadImageRevisions,
  newImageBrief,
  type ImageBrief,
  type ImageModel,
  type ImageRevision,
  type ImageStage,
} from './brief.ts'
import { loadBrandLogo } from './loadBrandLogo.ts'
import { mergeRevisionIntoBrief } from './mergeRevisionIntoBrief.ts'
import { adaptBriefToModel, getReferencePictures } from './planGeneration.ts'
import {
  buildNewImageWork,
  isImageRequestOutcomeUnknown,
  isImageRequestRunning,
  readStoredImageWork,
  type ImageWork,
} from './storedWork.ts'
import { useImageRequest } from './useImageRequest.ts'
import { usePromptImprovement } from './usePromptImprovement.ts'
import { useShareImagesWithAssistant } from './useShareImagesWithAssistant.ts'
import { useStoredImageWork } from './useStoredImageWork.ts'

export type ImageStudioWork = ReturnType<typeof useImageStudio>

/**
 * The state and the actions of the workspace in which the user generates a picture. The picture's
 * brief and its latest request are in `work`, which is also stored in the browser.
 */
export function useImageStudio(isShown: boolean) {
  // The chat's model improves descriptions and chooses the model that generates the picture. The
  // latter is in the brief.
  const { scope, threadId, model: chatModel, report } = useStudio()
  /** Whether the workspace is displayed, instead of the list of images. */
  const [isWorkspaceOpen, setWorkspaceOpen] = useState(() => readStoredImageWork(scope) !== null)
  /** Why Quorvin has improved the description like this, or chosen this model. */
  const [assistantReason, setAssistantReason] = useState('')
  /** Result of the last action, if it has worked. */
  const [statusMessage, setStatusMessage] = useState('')
  const [errorMessage, setErrorMessage] = useState<string | null>(null)
  const [isDictating, setDictating] = useState(false)
  const action = useActionRunner()
  const storedWork = useStoredImageWork(scope)
  const { work, getLatestWork, isAbandoned, updateAndStore } = storedWork

  const models = useLoad(['image models'], loadImageModels, { enabled: isShown })
  const revisions = useLoad(
    ['image revisions', work.session],
    (signal) => loadImageRevisions({ session_id: work.session }, signal),
    { enabled: isShown && isWorkspaceOpen },
  )
  const isRequestRunning = isImageRequestRunning(work.job)
  const isLocked = action.busy || isRequestRunning || isDictating

  // Report a dictation as busy, because closing the panel would lose the spoken text.
  const reportWork = useEffectEvent(() =>
    report('Media', { busy: isDictating, unsaved: work.dirty }),
  )
  useEffect(() => reportWork(), [isDictating, work.dirty])

  useShareImagesWithAssistant({ isShown, isWorkspaceOpen, isLocked, work })

  function editBrief(changes: Partial<ImageBrief>) {
    setErrorMessage(null)
    updateAndStore({ brief: { ...getLatestWork().brief, ...changes }, dirty: true })
  }

  const promptImprovement = usePromptImprovement({
    action,
    getBrief: () => getLatestWork().brief,
    onPromptChange: (prompt) => editBrief({ prompt }),
    onReason: setAssistantReason,
  })

  const imageRequest = useImageRequest(storedWork, {
    onError: setErrorMessage,
    onImageReady(message) {
      setStatusMessage(message)
      void revisions.reload()
      void models.reload()
    },
  })

  /** Asks the service which model suits the brief best. Returns undefined if it isn't available. */
  async function suggestModel(
    availableModels: readonly ImageModel[],
    briefWithReferences: ImageBrief,
    stage: ImageStage,
  ) {
    const suggestion = await requestPromptAssistance(briefWithReferences, {
      mode: 'choose',
      stage,
      selected_model: chatModel,
    })
    setAssistantReason(suggestion.reason)
    return availableModels.find(({ id }) => id === suggestion.model)
  }

  function generateImage(stage: ImageStage) {
    if (isImageRequestOutcomeUnknown(getLatestWork().job)) {
      if (!confirmAction(START_ANOTHER_QUESTION)) return
      // Otherwise, the service would return the result of the old request instead of generating a
      // new picture.
      imageRequest.discardRequestId()
    }
    void action.run('generate', async () => {
      const latestWork = getLatestWork()
      setStatusMessage('')
      setErrorMessage(null)
      const briefWithReferences = {
        ...latestWork.brief,
        references: getReferencePictures(latestWork.brief, stage, latestWork.preview),
      }
      const availableModels = models.data ?? (await loadImageModels())
      const model =
        availableModels.find(({ id }) => id === latestWork.brief.model) ??
        (await suggestModel(availableModels, briefWithReferences, stage))
      // The user has closed the panel, and has discarded the picture or reopened it.
      if (isAbandoned()) return
      const finalBrief = adaptBriefToModel(briefWithReferences, stage, model)
      imageRequest.submit(finalBrief, {
        session_id: latestWork.session,
        thread_id: threadId,
        selected_model: chatModel || null,
      })
    })
  }

  const chooseBrandAndAttachLogo = (brand_id: number | null) =>
    void action.run('brand', async () => {
      editBrief({ brand_id })
      const logo = brand_id && (await loadBrandLogo(brand_id))
      if (!logo) return
      if (logo === 'unsupported') {
        setStatusMessage(
          'Brand guidance is attached. Add a PNG, JPEG or WebP copy of the logo as a reference.',
        )
        return
      }
      const otherReferences = getLatestWork().brief.references.filter(({ id }) => id !== logo.id)
      editBrief({ references: [...otherReferences, logo] })
    })

  /**
   * Discards the current picture brief and starts a new one. Returns false if the user wants to
   * keep the current brief, or if an action is still running.
   */
  function startNewImage(changes: Partial<ImageWork> = {}): boolean {
    if (isLocked) return false
    if (getLatestWork().dirty && !confirmAction('Discard the unsaved image brief?')) {
      setWorkspaceOpen(true)
      return false
    }
    updateAndStore({ ...buildNewImageWork(), ...changes })
    promptImprovement.forgetOriginalPrompt()
    setAssistantReason('')
    setStatusMessage('')
    setErrorMessage(null)
    setWorkspaceOpen(true)
    return true
  }

  /**
   * Starts a new picture that is based on an existing one. The brief of the existing picture is
   * loaded in the background.
   */
  async function reviseImage({ id, title, name }: FileRecord) {
    const displayName = title || name
    const reference = { id, name: displayName, role: 'Previous revision' as const }
    const initialBrief = { ...newImageBrief(), title: displayName, references: [reference] }
    if (!startNewImage({ brief: initialBrief, preview: id })) return
    const { session: startedSession } = getLatestWork()
    try {
      const [revision] = await loadImageRevisions({ file_id: id })
      const latestWork = getLatestWork()
      // Ignore the response if the user has started another picture in the meantime.
      if (!revision || latestWork.session !== startedSession) return
      updateAndStore({
        session: revision.session_id || startedSession,
        brief: mergeRevisionIntoBrief(revision, initialBrief, latestWork.brief),
      })
    } catch (failure) {
      setErrorMessage(getErrorMessage(failure))
    }
  }

  return {
    ...work,
    ...promptImprovement,
    models,
    revisions,
    isWorkspaceOpen,
    /** Whether the request is being prepared. Its picture isn't generated yet. */
    isPreparingRequest: action.isBusy('generate'),
    isRequestRunning,
    isDictating,
    /** Whether the brief can't be edited now. */
    isLocked,
    assistantReason,
    statusMessage,
    error: action.error ?? errorMessage,

    startNewImage: () => startNewImage(),
    reviseImage: (file: FileRecord) => void reviseImage(file),
    closeWorkspace: () => setWorkspaceOpen(false),
    editBrief,
    setDictating,
    chooseBrandAndAttachLogo,
    generateImage,
    checkStatus: () => void action.run('check', () => imageRequest.checkStatus()),
    showRevision({ file_id }: ImageRevision) {
      if (file_id) updateAndStore({ preview: file_id })
    },
    showError: (message: string) => setErrorMessage(message),
  }
}

const START_ANOTHER_QUESTION =
  'Start another image? If the last one finishes, you’ll find it in My Files.'
