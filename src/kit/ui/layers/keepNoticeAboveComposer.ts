/** Keeps a notice above the composer, whatever its height is: `ref={keepNoticeAboveComposer}`. */
export function keepNoticeAboveComposer(notice: HTMLElement | null): () => void {
  const composer = document.querySelector<HTMLElement>('.qv-thread-composer')
  const watcher = new ResizeObserver(() => {
    const height = `max(${composer?.offsetHeight}px, env(safe-area-inset-bottom, 0px))`
    const bottom = `calc(${height} + var(--qv-space-2) + var(--qv-keyboard, 0px))`
    notice?.style.setProperty('--qv-above-composer', bottom)
  })
  // Observing also reports the initial size, so the property is set without any resize. With no
  // composer the callback never runs, and the undefined height never reaches the style.
  if (composer) watcher.observe(composer)
  return () => watcher.disconnect()
}
