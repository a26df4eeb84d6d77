import { createClient, RequestError } from '../../../lib/http.ts'
import { localStore } from '../../../lib/storage.ts'
import type { ComposerState } from './contract.ts'
import { hasWords, isBusy, type ComposerCore } from './core.ts'
import { unstashFiles, removeInserted } from './stash.ts'

const PROMPT_BUILDER_MAX_CHARS = 12_000
const PROMPT_BUILDER_HINT_KEY = 'qv.chat.prompt-builder.hint.v1'
const HINT_MS = 8000
const TIMEOUT_MS = 40_000

const request = createClient({ fallback: 'No suggestion came back.', xhr: true })

/** Only text that the user has typed can be improved. */
export const isBuilderVisible = ({ text, isTyped, undo }: ComposerState, isVoiceBusy: boolean) =>
  !isVoiceBusy && (undo !== null || (isTyped && hasWords(text)))

const mayImprove = (core: ComposerCore): boolean =>
  !isBusy(core) && isBuilderVisible(core.getState(), core.voice.getState().input !== 'idle')

/** Replaces the text with a clearer version, or restores the original. */
export async function improve(core: ComposerCore): Promise<void> {
  const { text, undo, isImproving, mode, files } = core.getState()
  if (isImproving || !mayImprove(core)) return
  core.hide('hint')
  if (undo) {
    if (text === undo.rewritten) restore(core)
    else core.setState({ confirmsRestore: true })
    return
  }
  if (text.length > PROMPT_BUILDER_MAX_CHARS) return core.setState({ notice: TOO_LONG })

  const asking = new AbortController()
  core.improving = asking
  core.setState({ notice: '', isImproving: true })
  const change = await request('/api/chat/prompt-builder', {
    method: 'POST',
    json: { text, mode, attachments: files.map(({ name }) => ({ name })) },
    signal: asking.signal,
    timeoutMs: TIMEOUT_MS,
  }).then((answer) => readSuggestion(answer, text), refusal)
  // Ignore the response if the text, files or mode have changed since the request.
  if (core.improving !== asking) return
  core.improving = null
  core.setState({ isImproving: false, ...change })
}

function readSuggestion(answer: Record<string, unknown>, original: string): Partial<ComposerState> {
  const { text: rewritten, changed } = answer
  const isReadable =
    typeof rewritten === 'string' &&
    typeof changed === 'boolean' &&
    hasWords(rewritten) &&
    rewritten.length <= PROMPT_BUILDER_MAX_CHARS
  if (!isReadable) return { notice: UNFINISHED }
  if (!changed || rewritten === original)
    return { notice: 'Your prompt is already clear. Ready when you are.' }
  return {
    text: rewritten,
    undo: { original, rewritten },
    notice: 'Prompt improved. Review it before sending.',
  }
}

function refusal(error: unknown): Partial<ComposerState> {
  const status = error instanceof RequestError ? error.status : 0
  if (status === 401 || status === 419)
    return { notice: 'Please sign in again. Your text is unchanged.' }
  if (status === 429)
    return { notice: 'Please wait a moment before trying again. Your text is unchanged.' }
  return { notice: UNFINISHED }
}

export function restore(core: ComposerCore): void {
  const { undo, stashedText } = core.getState()
  if (!undo || !mayImprove(core)) return
  cancelImprovement(core)
  const isOwnDraft = undo.original === stashedText
  if (isOwnDraft) removeInserted(core)
  core.setState({
    text: undo.original,
    stashedText: isOwnDraft ? '' : stashedText,
    undo: null,
    isTyped: true,
    notice: 'Original text restored.',
  })
  unstashFiles(core)
}

/**
 * Called when a pending suggestion no longer fits, because the text, files or mode have changed.
 */
export function cancelImprovement(core: ComposerCore): void {
  core.improving?.abort()
  core.improving = null
  const { isImproving, notice, confirmsRestore } = core.getState()
  if (isImproving || notice || confirmsRestore)
    core.setState({ isImproving: false, notice: '', confirmsRestore: false })
}

/** Resets the prompt builder after the text was sent. */
export function submitted(core: ComposerCore): void {
  cancelImprovement(core)
  core.hide('hint')
  core.setState({ undo: null })
}

/** Explains the prompt builder once per browser. */
export function showHintOnce(core: ComposerCore): void {
  if (core.hasConsideredHint || core.getState().undo || !mayImprove(core)) return
  core.hasConsideredHint = true
  if (localStore.read(PROMPT_BUILDER_HINT_KEY) !== null) return
  localStore.write(PROMPT_BUILDER_HINT_KEY, '1')
  core.showFor('hint', HINT_MS)
}

const TOO_LONG =
  'Prompt Builder handles up to 12,000 characters. You can edit or send this longer message as usual.'
const UNFINISHED =
  'The suggestion could not finish. Your text is unchanged; you can keep editing or send it.'
