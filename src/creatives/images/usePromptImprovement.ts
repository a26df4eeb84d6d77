import { useState } from 'react'
import type { Action } from '../../kit/data/index.ts'
import { useStudio } from '../panel/useStudio.ts'
import { requestPromptAssistance, type ImageBrief } from './brief.ts'

interface PromptImprovementOptions {
  action: Action
  getBrief: () => ImageBrief
  onPromptChange: (prompt: string) => void
  /** Receives Quorvin's explanation of what it has improved. */
  onReason: (reason: string) => void
}

/** Lets Quorvin improve the description of a picture, and can restore the user's own text. */
export function usePromptImprovement({
  action,
  getBrief,
  onPromptChange,
  onReason,
}: PromptImprovementOptions) {
  const { model: chatModel } = useStudio()
  /** The user's description before it was improved. Null if there is nothing to restore. */
  const [originalPrompt, setOriginalPrompt] = useState<string | null>(null)

  return {
    canRestorePrompt: originalPrompt !== null,
    isImprovingPrompt: action.isBusy('improve'),
    improvePrompt: () =>
      void action.run('improve', async () => {
        const brief = getBrief()
        const improved = await requestPromptAssistance(brief, {
          mode: 'rewrite',
          selected_model: chatModel,
        })
        setOriginalPrompt(brief.prompt)
        onReason(improved.reason)
        onPromptChange(improved.prompt)
      }),
    restorePrompt() {
      if (originalPrompt !== null) onPromptChange(originalPrompt)
      setOriginalPrompt(null)
    },
    forgetOriginalPrompt: () => setOriginalPrompt(null),
  }
}
