import { createHttpClient, RequestError } from '../../../lib/http.ts'
import { localStore } from '../../../lib/storage.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, isChatBusy, type ComposerCore } from './core.ts'
import { restoreStashedFiles, removeFilesAndModeOfInsertedText } from './stash.ts'

const PROMPT_BUILDER_MAX_CHARS = 12_000
const PROMPT_BUILDER_HINT_KEY = 'qv.chat.prompt-builder.hint.v1'
const HINT_MS = 8000
const TIMEOUT_MS = 40_000

const request = createHttpClient({
  fallbackMessage: 'No suggestion was returned.',
  sendsXhrHeader: true,
})

/**
 * Whether the prompt builder is displayed: only if there is text typed by the user, or an original
 * text to restore.
 */
export const isPromptBuilderVisible = (
  { text, isTyped, undo }: ComposerState,
  isVoiceBusy: boolean,
) => !isVoiceBusy && (undo !== null || (isTyped && isNotBlank(text)))

const canImprovePrompt = (core: ComposerCore): boolean =>
  !isChatBusy(core) &&
  isPromptBuilderVisible(core.getState(), core.voice.getState().input !== 'idle')

/** Replaces the text with a clearer version, or restores the original. */
export async function improveOrRestorePrompt(core: ComposerCore): Promise<void> {
  const { text, undo, isImproving, mode, files } = core.getState()
  if (isImproving || !canImprovePrompt(core)) return
  core.resetFlags('hint')
  if (undo) {
    if (text === undo.rewritten) restoreReplacedText(core)
    else core.setState({ isConfirmingRestore: true })
    return
  }
  if (text.length > PROMPT_BUILDER_MAX_CHARS) return core.setState({ notice: TOO_LONG })

  const controller = new AbortController()
  core.pendingImprovement = controller
  core.setState({ notice: '', isImproving: true })
  const change = await request('/api/chat/prompt-builder', {
    method: 'POST',
    json: { text, mode, attachments: files.map(({ name }) => ({ name })) },
    signal: controller.signal,
    timeoutMs: TIMEOUT_MS,
  }).then((response) => getImprovedPromptState(response, text), getPromptBuilderErrorState)
  // Ignore the response if the text, files or mode have changed since the request.
  if (core.pendingImprovement !== controller) return
  core.pendingImprovement = null
  core.setState({ isImproving: false, ...change })
}

function getImprovedPromptState(
  response: Record<string, unknown>,
  original: string,
): Partial<ComposerState> {
  const { text: rewritten, changed } = response
  const isValid =
    typeof rewritten === 'string' &&
    typeof changed === 'boolean' &&
    isNotBlank(rewritten) &&
    rewritten.length <= PROMPT_BUILDER_MAX_CHARS
  if (!isValid) return { notice: UNFINISHED }
  if (!changed || rewritten === original)
    return { notice: 'Your prompt is already clear. Ready when you are.' }
  return {
    text: rewritten,
    undo: { original, rewritten },
    notice: 'Prompt improved. Review it before sending.',
  }
}

function getPromptBuilderErrorState(error: unknown): Partial<ComposerState> {
  const status = error instanceof RequestError ? error.status : 0
  if (status === 401 || status === 419)
    return { notice: 'Please sign in again. Your text is unchanged.' }
  if (status === 429)
    return { notice: 'Please wait a moment before trying again. Your text is unchanged.' }
  return { notice: UNFINISHED }
}

/**
 * Restores the text that was replaced: by a suggestion of the prompt builder, or by a text that the
 * app has inserted. In the second case, it is the user's stashed draft.
 */
export function restoreReplacedText(core: ComposerCore): void {
  const { undo, stashedText } = core.getState()
  if (!undo || !canImprovePrompt(core)) return
  cancelPromptImprovement(core)
  const isStashedDraft = undo.original === stashedText
  if (isStashedDraft) removeFilesAndModeOfInsertedText(core)
  core.setState({
    text: undo.original,
    stashedText: isStashedDraft ? '' : stashedText,
    undo: null,
    isTyped: true,
    notice: 'Original text restored.',
  })
  restoreStashedFiles(core)
}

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
export function cancelPromptImprovementAndClearUndo(core: ComposerCore): void {
  cancelPromptImprovement(core)
  core.resetFlags('hint')
  core.setState({ undo: null })
}

/** Explains the prompt builder once per browser. */
export function showPromptBuilderHintOnce(core: ComposerCore): void {
  if (core.hasConsideredHint || core.getState().undo || !canImprovePrompt(core)) return
  core.hasConsideredHint = true
  if (localStore.read(PROMPT_BUILDER_HINT_KEY) !== null) return
  localStore.write(PROMPT_BUILDER_HINT_KEY, '1')
  core.setFlagFor('hint', HINT_MS)
}

const TOO_LONG =
  'Prompt Builder handles up to 12,000 characters. You can edit or send this longer message as usual.'
const UNFINISHED =
  'The suggestion could not finish. Your text is unchanged; you can keep editing or send it.'
