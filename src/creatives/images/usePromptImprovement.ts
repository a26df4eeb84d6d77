import { useState } from 'react'
import { useStudio } from '../panel/useStudio.ts'
import { requestPromptAssistance } from './images.ts'
import type { ImageEditor } from './useImageEditor.ts'

/** Lets Quorvin improve the description of a picture, and can restore the user's own text. */
export function usePromptImprovement({
  action,
  getLatestWork,
  editBrief,
  showMessages,
}: ImageEditor) {
  const { model: chatModel } = useStudio()
  /** The user's description before it was improved. Null if there is nothing to restore. */
  const [originalPrompt, setOriginalPrompt] = useState<string | null>(null)

  return {
    canRestorePrompt: originalPrompt !== null,
    isImprovingPrompt: action.isBusy('improve'),
    improvePrompt: () =>
      void action.run('improve', async () => {
        const { brief } = getLatestWork()
        const improved = await requestPromptAssistance(brief, {
          mode: 'rewrite',
          selected_model: chatModel,
        })
        setOriginalPrompt(brief.prompt)
        showMessages({ assistantReason: improved.reason })
        editBrief({ prompt: improved.prompt })
      }),
    restorePrompt() {
      if (originalPrompt !== null) editBrief({ prompt: originalPrompt })
      setOriginalPrompt(null)
    },
    forgetOriginalPrompt: () => setOriginalPrompt(null),
  }
}
