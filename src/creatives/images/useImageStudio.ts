import { useEffect, useEffectEvent, useState } from 'react'
import { useActionRunner, useLoad } from '../../kit/data/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import {
  loadImageModels,
  loadImageRevisions,
  type ImageBrief,
  type ImageRevision,
} from './brief.ts'
import { loadBrandLogo } from './loadBrandLogo.ts'
import { isImageRequestRunning } from './storedWork.ts'
import { useImageGeneration } from './useImageGeneration.ts'
import { useImageMessages } from './useImageMessages.ts'
import { useImageWorkspace } from './useImageWorkspace.ts'
import { usePromptImprovement } from './usePromptImprovement.ts'
import { useShareImagesWithAssistant } from './useShareImagesWithAssistant.ts'
import { useStoredImageWork } from './useStoredImageWork.ts'

export type ImageStudioWork = ReturnType<typeof useImageStudio>

/**
 * Everything that the "Images" tab displays and can do. The picture that the user is working on is
 * in `work`: its brief, its latest request and the displayed result.
 */
export function useImageStudio(isShown: boolean) {
  const { scope, report } = useStudio()
  const workStore = useStoredImageWork(scope)
  const { work, getLatestWork, updateAndStore } = workStore
  const { messages, showMessages, clearMessages } = useImageMessages()
  const action = useActionRunner()
  const [isDictating, setDictating] = useState(false)
  const isRequestRunning = isImageRequestRunning(work.job)
  const isLocked = action.busy || isRequestRunning || isDictating

  // Report a dictation as busy, because closing the panel would lose the spoken text.
  const reportWork = useEffectEvent(() =>
    report('Media', { busy: isDictating, unsaved: work.dirty }),
  )
  useEffect(() => reportWork(), [isDictating, work.dirty])

  function editBrief(changes: Partial<ImageBrief>) {
    showMessages({ error: null })
    updateAndStore({ brief: { ...getLatestWork().brief, ...changes }, dirty: true })
  }

  const promptImprovement = usePromptImprovement({
    action,
    getBrief: () => getLatestWork().brief,
    onPromptChange: (prompt) => editBrief({ prompt }),
    onReason: (assistantReason) => showMessages({ assistantReason }),
  })

  const workspace = useImageWorkspace(workStore, {
    isLocked,
    onNewImage() {
      promptImprovement.forgetOriginalPrompt()
      clearMessages()
    },
    onError: (error) => showMessages({ error }),
  })
  const { isWorkspaceOpen } = workspace
  useShareImagesWithAssistant({ isShown, isWorkspaceOpen, isLocked, work })

  const models = useLoad(['image models'], loadImageModels, { enabled: isShown })
  const revisions = useLoad(
    ['image revisions', work.session],
    (signal) => loadImageRevisions({ session_id: work.session }, signal),
    { enabled: isShown && isWorkspaceOpen },
  )
  const generation = useImageGeneration(workStore, {
    action,
    models,
    showMessages,
    onImageReady() {
      void revisions.reload()
      void models.reload()
    },
  })

  const chooseBrandAndAttachLogo = (brand_id: number | null) =>
    void action.run('brand', async () => {
      editBrief({ brand_id })
      const logo = brand_id && (await loadBrandLogo(brand_id))
      if (!logo) return
      if (logo === 'unsupported') {
        showMessages({
          status:
            'Brand guidance is attached. Add a PNG, JPEG or WebP copy of the logo as a reference.',
        })
        return
      }
      const otherReferences = getLatestWork().brief.references.filter(({ id }) => id !== logo.id)
      editBrief({ references: [...otherReferences, logo] })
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
    messages: {
      ...messages,
      // `action.error` is why the user's last action has failed. `messages.error` is about anything
      // else, such as a picture that couldn't be generated.
      error: action.error ?? messages.error,
    },
    showError: (error: string) => showMessages({ error }),

    workspace,
    promptImprovement,
    generation,
    editBrief,
    chooseBrandAndAttachLogo,
    showRevision({ file_id }: ImageRevision) {
      if (file_id) updateAndStore({ preview: file_id })
    },
  }
}
