import { cleanFileTitle } from '../../../files/index.ts'
import type { ComposerState } from './contract.ts'
import { hasWords, type ComposerCore } from './core.ts'
import { cancelImprovement, showHintOnce } from './promptBuilder.ts'

/** A second press was meant for the text that has just left. */
const DOUBLE_PRESS_MS = 500

type TextChange = string | ((text: string) => string)

/** A change by the user: the way back from a suggestion stays. */
export function onTypedChange(core: ComposerCore, change: TextChange): void {
  changeText(core, change, true)
  showHintOnce(core)
}

/** A change by the app. */
export const setInput = (core: ComposerCore, change: TextChange): void =>
  changeText(core, change, false)

/** Another part of the app wants this in the field. What the user had typed waits, or is put back. */
export function replaceText(core: ComposerCore, text: string, isPrepared: boolean): void {
  if (!hasWords(text)) return
  const own = [ownText(core.getState()), core.getState().stashedText]
  const stashedText = own.filter((words) => hasWords(words) && words !== text).join('\n')
  setInput(core, text)
  core.setState({
    prepared: isPrepared ? text : '',
    stashedText,
    undo: stashedText ? { original: stashedText, rewritten: text } : null,
  })
}

/** The text has left: a stashed one is back in its place. */
export function clearText(core: ComposerCore): void {
  setInput(core, '')
  const { stashedText } = core.getState()
  core.setState({ prepared: '' })
  if (!stashedText) return
  core.setState({ text: stashedText, isTyped: true, stashedText: '', undo: null })
  core.showFor('hasUnstashed', DOUBLE_PRESS_MS)
}

export const isUntouched = ({ text, prepared }: ComposerState): boolean =>
  hasWords(text) && text === prepared

const ownText = (state: ComposerState): string => (isUntouched(state) ? '' : state.text)

/** All that is being written, for when the page goes. */
export const allText = (state: ComposerState): string =>
  [ownText(state), state.stashedText].filter(hasWords).join('\n')

function changeText(core: ComposerCore, change: TextChange, isTyped: boolean): void {
  const { text, undo, stashedText } = core.getState()
  const next = typeof change === 'string' ? change : change(text)
  if (next === text) return
  cancelImprovement(core)
  // Whoever has deleted what took its place wants it back.
  const wayBack = stashedText && !hasWords(next) ? { original: stashedText, rewritten: next } : null
  core.setState({ text: next, isTyped, undo: isTyped && hasWords(next) ? undo : wayBack })
}

/** The text on a line of its own below what is there. */
function addLine(draft: string, text: string): string {
  if (!hasWords(draft)) return text
  return draft.endsWith('\n') ? draft + text : `${draft}\n${text}`
}

/** Below what is there, also where the app has prepared that: it may refer to a file. */
export const addText = (core: ComposerCore, text: string): void =>
  setInput(core, (draft) => addLine(draft, text))

export function prefillText(core: ComposerCore, text: string): void {
  if (!hasWords(text)) return
  addText(core, text)
  const end = core.getState().text.length
  core.setState({ caret: { start: end, end } })
}

/** Stored files travel inside the text, each once. */
export function referToFile(draft: string, fileId: number, title: string): string {
  const token = `#FILE_ID:${fileId}#`
  if (draft.includes(token)) return draft
  return addLine(draft, `[Attached: ${cleanFileTitle(title)}] ${token}`)
}
