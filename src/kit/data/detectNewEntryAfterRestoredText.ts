import { hasModifierKey } from '../../lib/keys.ts'
import { TIME_TO_NOTICE_TEXT_MS } from '../page/typing.ts'

/** Keys that input methods report, such as a Japanese keyboard or most keyboards on Android. */
const INPUT_METHOD_KEYS = ['Process', 'Unidentified']

/**
 * Call this after a failed entry was put back into the fields. If the user types right behind its
 * text within a few seconds, they probably haven't noticed it and are entering the next one, so
 * `onNewEntry` is called. This includes pasting, dictation and input methods, but not text that
 * starts with a space.
 *
 * For example, "Nails" was restored. If the user pastes "Screws", the field contains "NailsScrews",
 * and `onNewEntry('Screws')` is called. If they type it, `onNewEntry('')` is called before the first
 * letter, which the browser then inserts.
 */
export function detectNewEntryAfterRestoredText(
  field: HTMLInputElement | null,
  restoredText: string,
  onNewEntry: (newText: string) => void,
) {
  const controller = new AbortController()
  const { signal } = controller
  /**
   * Removes all listeners. Called at the first input, so that a typed character isn't detected a
   * second time when the browser inserts it.
   */
  const stopDetection = () => controller.abort()
  // By then, the user has noticed the restored text, and continues it.
  const timer = setTimeout(stopDetection, TIME_TO_NOTICE_TEXT_MS)

  /**
   * Detects a typed character, before the browser inserts it. Other keys, such as arrows, edit the
   * restored text.
   */
  const handleKeyBeforeInsertion = (event: KeyboardEvent) => {
    if (event.key === 'Shift' || event.key === 'AltGraph' || hasModifierKey(event)) return
    // The text of an input method is only known when it's inserted.
    if (INPUT_METHOD_KEYS.includes(event.key)) return
    stopDetection()
    const isCharacter = /^[^ ]$/.test(event.key)
    if (isCharacter) onNewEntry('')
  }

  /** Detects text from the clipboard, dictation or an input method. */
  const handleTextAfterInsertion = (event: Event) => {
    if (!field || event.target !== field) return
    // Composing a word with an input method can take longer than the time limit.
    clearTimeout(timer)
    // Wait until the input method has completed the word. If the field changed earlier, the word
    // would be inserted twice.
    if (event instanceof InputEvent && event.isComposing) return
    stopDetection()
    const newText = getTextBehind(restoredText, field.value)
    // A space continues the restored text.
    const isNewEntry = /^\S/.test(newText)
    if (isNewEntry) onNewEntry(newText)
  }

  field?.addEventListener('keydown', handleKeyBeforeInsertion, { signal })
  // A user who clicks into the field has seen its text.
  field?.addEventListener('pointerdown', stopDetection, { signal })
  // Listen on `window`, so that the form handles the input first.
  window.addEventListener('input', handleTextAfterInsertion, { signal })
  // Input methods end with this event. All of their `input` events can have `isComposing` set.
  window.addEventListener('compositionend', handleTextAfterInsertion, { signal })
  return stopDetection
}

/** Returns an empty string if `text` doesn't begin with `start`, because the user has edited it. */
const getTextBehind = (start: string, text: string) =>
  text.startsWith(start) ? text.slice(start.length) : ''
