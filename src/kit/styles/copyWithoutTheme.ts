const FIELD = 'input, textarea'

/**
 * Browsers copy words with their colours: white ones on dark bars, in the mail to a customer. So all is
 * dark on clear while they read it, which is over before the next frame.
 */
export function copyWithoutTheme(): void {
  const { dataset } = document.documentElement
  document.addEventListener('copy', ({ target, defaultPrevented }) => {
    // From a field the words go alone.
    if (defaultPrevented || (target instanceof Element && target.matches(FIELD))) return
    dataset['qvCopied'] = 'now'
    requestAnimationFrame(() => {
      // The colours come back before anything may glide again.
      dataset['qvCopied'] = 'before'
      requestAnimationFrame(() => delete dataset['qvCopied'])
    })
  })
}
