const FIELD = 'input, textarea, [contenteditable="true"]'
const PAUSE = 10_000
const MAX_ATTEMPTS = 3

/**
 * No sandbox keeps a page from taking the keyboard, and with it what somebody writes beside it. So
 * they get it back, unless the pointer or the Tab key went to the page. When the page doesn't stop
 * trying, `end` takes its frame away at once.
 */
export function keepKeyboard(frame: HTMLIFrameElement, end: () => void): () => void {
  // Phones and tablets may not say that a finger went to the page.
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
  // While the focus is still on its way to the page, it can't be turned round.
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
