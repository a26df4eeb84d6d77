const FIELD = 'input, textarea, [contenteditable="true"]'
const PAUSE = 10_000
const MAX_ATTEMPTS = 3

/**
 * A sandbox can't prevent a page from taking the focus, and with it the text that the user is
 * typing elsewhere. So return the focus, unless the user has moved to the page by pointer or Tab.
 * If the page keeps trying, `end` removes its frame immediately.
 */
export function keepKeyboard(frame: HTMLIFrameElement, end: () => void): () => void {
  // Touch devices may not report that the user has tapped the page.
  if (window.matchMedia('(hover: none)').matches) return () => {}

  let field: HTMLElement | null = null
  let writtenAt = 0
  let attempts = 0
  const note = (target: EventTarget | null) => {
    field = target instanceof HTMLElement && target.matches(FIELD) ? target : null
    writtenAt = Date.now()
  }
  const letGo = () => {
    field = null
  }
  // The focus can't be moved back before it has reached the page.
  const takeBack = () => {
    if (document.activeElement !== frame || !field || Date.now() - writtenAt > PAUSE) return
    if (++attempts === MAX_ATTEMPTS) end()
    field.focus()
  }
  note(document.activeElement)

  const listening = new AbortController()
  const on = { signal: listening.signal, capture: true }
  document.addEventListener('focusin', ({ target }) => note(target), on)
  document.addEventListener('input', ({ target }) => note(target), on)
  document.addEventListener('keydown', ({ key }) => key === 'Tab' && letGo(), on)
  frame.addEventListener('pointerover', letGo, on)
  window.addEventListener('blur', () => setTimeout(takeBack), on)
  return () => listening.abort()
}
