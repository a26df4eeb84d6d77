import { createHttpClient, RequestError } from '../../../lib/http.ts'
import type { ComposerState } from './contract.ts'
import { isNotBlank, type ComposerCore } from './core.ts'
import { canUsePromptBuilder, cancelPromptImprovement } from './promptBuilder.ts'
import {
  removeInsertedFilesAndMode,
  restoreStashedFilesAndMode,
  restoreStashedText,
} from './stash.ts'

const PROMPT_BUILDER_MAX_CHARS = 12_000
const TIMEOUT_MS = 40_000

const TOO_LONG =
  'Prompt Builder handles up to 12,000 characters. You can edit or send this longer message as usual.'
const UNFINISHED =
  'The suggestion could not finish. Your text is unchanged; you can keep editing or send it.'

const request = createHttpClient({
  fallbackMessage: 'No suggestion was returned.',
  sendsXhrHeader: true,
})

/** Replaces the text with a clearer version, or restores the original. */
export async function improveOrRestorePrompt(core: ComposerCore): Promise<void> {
  const { text, replacement, isImproving, mode, files } = core.getState()
  if (isImproving || !canUsePromptBuilder(core)) return
  core.resetFlags('hint')
  if (replacement) {
    if (text === replacement.rewritten) restoreReplacedText(core)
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
    replacement: { original, rewritten },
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
  const { replacement, stashedText } = core.getState()
  if (!replacement || !canUsePromptBuilder(core)) return
  cancelPromptImprovement(core)
  const isStashedDraft = replacement.original === stashedText
  if (isStashedDraft) {
    removeInsertedFilesAndMode(core)
    restoreStashedText(core)
  } else {
    core.setState({ text: replacement.original, isTyped: true, replacement: null })
  }
  core.setState({ notice: 'Original text restored.' })
  restoreStashedFilesAndMode(core)
}
