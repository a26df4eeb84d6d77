import { useEffect, useEffectEvent, useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import { getImageRequestPhase } from './imageRequests.ts'
import { loadImageModels, loadImageRevisions, type ImageRevision } from './images.ts'
import { chooseBrand } from './chooseBrand.ts'
import { useImageEditor } from './useImageEditor.ts'
import { useImageGeneration } from './useImageGeneration.ts'
import { useImageNavigation } from './useImageNavigation.ts'
import { usePromptImprovement } from './usePromptImprovement.ts'
import { useShareImagesWithAssistant } from './useShareImagesWithAssistant.ts'

export type ImageStudioState = ReturnType<typeof useImageStudio>

/**
 * Everything that the "Images" tab displays and can do. The picture that the user is working on is
 * in `work`: its brief, its latest request and the displayed result.
 */
export function useImageStudio(isShown: boolean) {
  const editor = useImageEditor()
  const { work, action, messages, showMessages, editBrief, updateAndStore } = editor
  const [isDictating, setDictating] = useState(false)
  const isRequestRunning = getImageRequestPhase(work.request) === 'polled'
  const isLocked = action.busy || isRequestRunning || isDictating
  useReportImageWork({ isDictating, isUnsaved: work.dirty })

  const promptImprovement = usePromptImprovement(editor)
  const navigation = useImageNavigation(editor, {
    isLocked,
    onNewImage: promptImprovement.forgetOriginalPrompt,
  })
  const { isWorkspaceOpen } = navigation
  useShareImagesWithAssistant({ isShown, isWorkspaceOpen, isLocked, work })

  const models = useLoad(['image models'], loadImageModels, { enabled: isShown })
  const revisions = useLoad(
    ['image revisions', work.sessionId],
    (signal) => loadImageRevisions({ session_id: work.sessionId }, signal),
    { enabled: isShown && isWorkspaceOpen },
  )
  const generation = useImageGeneration(editor, {
    models,
    onImageReady() {
      void revisions.reload()
      void models.reload()
    },
  })

  return {
    work,
    models,
    /** The pictures that were generated in this session. */
    revisions,
    /** Whether the brief can't be edited now. */
    isLocked,
    isRequestRunning,
    isDictating,
    setDictating,
    messages,
    showError: (error: string) => showMessages({ error }),

    navigation,
    promptImprovement,
    generation,
    editBrief,
    chooseBrand: (brandId: number | null) =>
      void action.run('brand', () => chooseBrand(editor, brandId)),
    showRevision({ file_id }: ImageRevision) {
      if (file_id) updateAndStore({ previewFileId: file_id })
    },
  }
}

/** Makes the studio ask before it closes, if the user would lose something. */
function useReportImageWork({
  isDictating,
  isUnsaved,
}: {
  isDictating: boolean
  isUnsaved: boolean
}) {
  const { setTabStatus } = useStudio()
  // Report a dictation as busy, because closing the panel would lose the spoken text.
  // "Media" is the key of the "Images" tab.
  const reportWork = useEffectEvent(() =>
    setTabStatus('Media', { busy: isDictating, unsaved: isUnsaved }),
  )
  useEffect(() => reportWork(), [isDictating, isUnsaved])
}
