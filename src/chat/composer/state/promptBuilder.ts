import { localStore } from '../../../lib/storage.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, isChatBusy, type ComposerCore } from './core.ts'

const PROMPT_BUILDER_HINT_KEY = 'qv.chat.prompt-builder.hint.v1'
const HINT_MS = 8000

/**
 * Whether the prompt builder is displayed: only if there is text typed by the user, or an original
 * text to restore.
 */
export const isPromptBuilderVisible = (
  { text, isTyped, replacement }: ComposerState,
  isVoiceBusy: boolean,
) => !isVoiceBusy && (replacement !== null || (isTyped && isNotBlank(text)))

export const canUsePromptBuilder = (core: ComposerCore): boolean =>
  !isChatBusy(core) &&
  isPromptBuilderVisible(core.getState(), core.voice.getState().input !== 'idle')

/**
 * Cancels a pending suggestion and clears the prompt builder's notices. Call this when the text,
 * files or mode have changed.
 */
export function cancelPromptImprovement(core: ComposerCore): void {
  core.pendingImprovement?.abort()
  core.pendingImprovement = null
  const { isImproving, notice, isConfirmingRestore } = core.getState()
  if (isImproving || notice || isConfirmingRestore)
    core.setState({ isImproving: false, notice: '', isConfirmingRestore: false })
}

/** Cancels a pending suggestion after the text was sent, and forgets the original text. */
export function resetPromptBuilder(core: ComposerCore): void {
  cancelPromptImprovement(core)
  core.resetFlags('hint')
  core.setState({ replacement: null })
}

/** Explains the prompt builder once per browser. */
export function showPromptBuilderHintOnce(core: ComposerCore): void {
  if (core.hasConsideredHint || core.getState().replacement || !canUsePromptBuilder(core)) return
  core.hasConsideredHint = true
  if (localStore.read(PROMPT_BUILDER_HINT_KEY) !== null) return
  localStore.write(PROMPT_BUILDER_HINT_KEY, '1')
  core.setFlagFor('hint', HINT_MS)
}
