const FIELD = 'input, textarea, [contenteditable="true"]'
const RECENT_INPUT_MS = 10_000
const MAX_ATTEMPTS = 3

/**
 * Moves the focus back if the page in the frame takes it while the user is typing elsewhere,
 * because the page could then read the text. The sandbox doesn't prevent that. If the page keeps
 * trying, `onStop` has to remove the frame immediately.
 */
export function preventFocusStealing(frame: HTMLIFrameElement, onStop: () => void): () => void {
  // Do nothing on touch devices. They may not report that the user has tapped the frame, so it
  // would look as if the page in the frame had taken the focus.
  if (window.matchMedia('(hover: none)').matches) return () => {}

  let field: HTMLElement | null = null
  let lastInputAt = 0
  let attempts = 0
  const rememberFocusedField = (target: EventTarget | null) => {
    field = target instanceof HTMLElement && target.matches(FIELD) ? target : null
    lastInputAt = Date.now()
  }
  const forgetFocusedField = () => {
    field = null
  }
  // Moves the focus back to the user's text field if the frame has taken it. Don't call this during
  // the window's `blur` event, but in the next task: the frame gets the focus after the event.
  const restoreFocusStolenByFrame = () => {
    if (document.activeElement !== frame || !field || Date.now() - lastInputAt > RECENT_INPUT_MS)
      return
    if (++attempts === MAX_ATTEMPTS) onStop()
    field.focus()
  }
  rememberFocusedField(document.activeElement)

  const controller = new AbortController()
  const listenerOptions = { signal: controller.signal, capture: true }
  document.addEventListener(
    'focusin',
    ({ target }) => rememberFocusedField(target),
    listenerOptions,
  )
  document.addEventListener('input', ({ target }) => rememberFocusedField(target), listenerOptions)
  const handleKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'Tab') forgetFocusedField()
  }
  document.addEventListener('keydown', handleKeyDown, listenerOptions)
  frame.addEventListener('pointerover', forgetFocusedField, listenerOptions)
  window.addEventListener('blur', () => setTimeout(restoreFocusStolenByFrame), listenerOptions)
  return () => controller.abort()
}
