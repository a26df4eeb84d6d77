import { Button } from '../../../kit/ui/controls/Button.tsx'
import { useChatState } from '../../useChatState.tsx'
import { DismissButton } from '../DismissButton.tsx'
import { useComposer, useComposerStore } from '../useComposer.ts'
import { useIsPromptBuilderVisible } from './useIsPromptBuilderVisible.ts'

/** Status, tip or question of the prompt builder, displayed above the text field. */
export function PromptBuilderNotice() {
  const composer = useComposerStore()
  const isVisible = useIsPromptBuilderVisible()
  const isConfirmingRestore = useComposer((state) => state.isConfirmingRestore)
  const hint = useComposer((state) => state.hint)
  const notice = useComposer((state) => state.notice)
  const isDisabled = useChatState((state) => state.isSending || state.historyLoading)
  if (!isVisible) return null
  if (isConfirmingRestore)
    return (
      <div role="group" aria-label="Restore original prompt" className="qv-composer-line">
        <span>Restore the original and discard your edits to the suggestion?</span>
        <div className="qv-composer-choice">
          <Button size="small" tone="quiet" disabled={isDisabled} onClick={composer.keepEditing}>
            Keep editing
          </Button>
          <Button size="small" disabled={isDisabled} onClick={composer.restoreOriginalText}>
            Restore original
          </Button>
        </div>
      </div>
    )
  if (hint)
    return (
      <div role="status" className="qv-composer-line">
        <span>Want help wording this? Improve your prompt before sending.</span>
        <DismissButton label="Dismiss prompt tip" onDismiss={composer.dismissHint} />
      </div>
    )
  return notice ? (
    <output className="qv-composer-line">
      <span>{notice}</span>
    </output>
  ) : null
}
