import { Undo2 } from 'lucide-react'
import { memo } from 'react'
import { IconButton } from '../../../kit/ui/controls/IconButton.tsx'
import { useChatState } from '../../useChatState.tsx'
import { useComposer, useComposerStore } from '../useComposer.ts'
import { PromptBuilderIcon } from './PromptBuilderIcon.tsx'
import { useIsPromptBuilderVisible } from './useIsPromptBuilderVisible.ts'

/** Button in the corner of the text field that improves the text or restores the original. */
export const PromptBuilderButton = memo(function PromptBuilderButton() {
  const composer = useComposerStore()
  const isVisible = useIsPromptBuilderVisible()
  const isImproving = useComposer((state) => state.isImproving)
  const canRestoreOriginal = useComposer((state) => state.replacement !== null)
  const isDisabled = useChatState((state) => state.isSending || state.historyLoading)
  if (!isVisible) return null
  const idleLabel = canRestoreOriginal ? 'Restore original text' : 'Improve prompt'
  return (
    <IconButton
      className="qv-prompt-builder-button"
      icon={canRestoreOriginal ? <Undo2 /> : <PromptBuilderIcon />}
      label={isImproving ? 'Improving prompt…' : idleLabel}
      busy={isImproving}
      disabled={isDisabled}
      onClick={composer.improvePrompt}
    />
  )
})
