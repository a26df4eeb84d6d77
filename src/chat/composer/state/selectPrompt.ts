import type { ReadyPrompt } from '../../../kit/panels/index.ts'
import { isChatBusy, type ComposerCore } from './core.ts'
import { prependUnsentText } from './insertMessages.ts'
import { resetPromptBuilder } from './promptBuilder.ts'
import { appendTextOnNewLine } from './text.ts'

/** How long the notice "Prompt added" is shown, in ms. */
const NOTICE_MS = 6500
/** How long the composer is highlighted, in ms. */
const HIGHLIGHT_MS = 1400

/**
 * Inserts an entry of the prompt library into the composer, or sends it immediately, depending on
 * its mode.
 */
export async function selectPrompt(core: ComposerCore, entry: ReadyPrompt): Promise<void> {
  const { prompt, mode } = entry
  if (isChatBusy(core)) return
  if (mode === 'send') {
    resetPromptBuilder(core)
    if ((await core.chat.send({ text: prompt }).accepted) !== true) prependUnsentText(core, prompt)
    return
  }
  appendTextOnNewLine(core, prompt)
  const textLength = core.getState().text.length
  const promptStart = textLength - prompt.length
  const placeholder = /\[[^]*?\]/.exec(prompt)
  const start = placeholder ? promptStart + placeholder.index : textLength
  core.setState({ mode: null, caret: { start, end: start + (placeholder?.[0].length ?? 0) } })
  core.setFlagFor('promptAdded', NOTICE_MS)
  core.setFlagFor('promptAttention', HIGHLIGHT_MS)
}
