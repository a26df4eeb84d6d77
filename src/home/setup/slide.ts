import { canAnimate } from '../../kit/motion/index.ts'

const TIMING = { duration: 300, easing: 'cubic-bezier(.22,.61,.36,1)' } as const

/**
 * Call it before the content changes, and call the returned function afterwards. The old content
 * then slides out while the new one slides in, from the right (1) or from the left (-1).
 */
export function prepareSlide(body: HTMLElement, direction: 1 | -1): () => void {
  body.parentElement?.querySelector('[data-leaving]')?.remove()
  for (const motion of body.getAnimations?.() ?? []) motion.cancel()
  if (!canAnimate(body)) return () => {}
  const top = body.scrollTop
  const copy = stillOf(body)
  return () => {
    body.after(copy)
    copy.scrollTop = top
    const away = `translateX(${-direction * 100}%)`
    const from = `translateX(${direction * 100}%)`
    const motions = [
      copy.animate({ transform: ['none', away] }, { ...TIMING, fill: 'forwards' }),
      body.animate({ transform: [from, 'none'] }, TIMING),
    ]
    void Promise.allSettled(motions.map(({ finished }) => finished)).then(() => copy.remove())
  }
}

/** Returns an inert copy that looks the same. */
function stillOf(body: HTMLElement): HTMLElement {
  const copy = body.cloneNode(true) as HTMLElement
  copy.dataset['leaving'] = ''
  copy.inert = true
  copy.setAttribute('aria-hidden', 'true')
  copy.removeAttribute('id')
  for (const named of copy.querySelectorAll('[id]')) named.removeAttribute('id')
  for (const video of copy.querySelectorAll('video')) {
    const picture = new Image()
    picture.src = video.poster
    picture.alt = ''
    video.replaceWith(picture)
  }
  return copy
}
