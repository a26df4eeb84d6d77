import { hasModifierKey } from '../../lib/keys.ts'
import { UNSEEN_MS } from '../page/typing.ts'

/**
 * Call this after a failed entry was put back into the fields. If the user types right behind its
 * text within a few seconds, they probably haven't noticed it and are entering the next one, so
 * `onNewEntry` is called. This includes pasting, dictation and input methods, but not text that
 * starts with a space.
 */
export function detectNewEntryAfterRestoredText(
  field: HTMLInputElement | null,
  restoredText: string,
  onNewEntry: (newText: string) => void,
) {
  const controller = new AbortController()
  const { signal } = controller
  const stopListeningForInput = () => controller.abort()
  const timer = setTimeout(stopListeningForInput, UNSEEN_MS)
  const handleInput = (event: Event) => {
    if (!field || event.target !== field) return
    clearTimeout(timer)
    // Wait until the input method, such as a Japanese keyboard, has completed the word. If the
    // field changed earlier, the word would be inserted twice.
    if (event instanceof InputEvent && event.isComposing) return
    stopListeningForInput()
    const newText = field.value.startsWith(restoredText)
      ? field.value.slice(restoredText.length)
      : ''
    if (/^\S/.test(newText)) onNewEntry(newText)
  }
  const handleKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Shift' || event.key === 'AltGraph' || hasModifierKey(event)) return
    stopListeningForInput()
    if (/^[^ ]$/.test(event.key)) onNewEntry('')
  }
  // Listen on `window`, so that the form handles the input first.
  window.addEventListener('input', handleInput, { signal })
  window.addEventListener('compositionend', handleInput, { signal })
  field?.addEventListener('keydown', handleKeyDown, { signal })
  field?.addEventListener('pointerdown', stopListeningForInput, { signal })
  return stopListeningForInput
}
