import { canAnimate } from '../../kit/motion/index.ts'

const TIMING = { duration: 300, easing: 'cubic-bezier(.22,.61,.36,1)' } as const

/**
 * Prepares the transition between two steps. Call this before the content changes, and the returned
 * function afterwards. The new content then slides in from the right (1) or from the left (-1).
 */
export function prepareStepTransition(body: HTMLElement, direction: 1 | -1): () => void {
  body.parentElement?.querySelector('[data-leaving]')?.remove()
  for (const animation of body.getAnimations?.() ?? []) animation.cancel()
  if (!canAnimate(body)) return () => {}
  const top = body.scrollTop
  const copy = createInertCopy(body)
  return () => {
    body.after(copy)
    copy.scrollTop = top
    const exitTransform = `translateX(${-direction * 100}%)`
    const enterTransform = `translateX(${direction * 100}%)`
    const animations = [
      copy.animate({ transform: ['none', exitTransform] }, { ...TIMING, fill: 'forwards' }),
      body.animate({ transform: [enterTransform, 'none'] }, TIMING),
    ]
    void Promise.allSettled(animations.map(({ finished }) => finished)).then(() => copy.remove())
  }
}

/**
 * Returns a copy of the content for the exit animation. It looks the same, but can't be focused,
 * clicked or read by screen readers.
 */
function createInertCopy(body: HTMLElement): HTMLElement {
  const copy = body.cloneNode(true) as HTMLElement
  copy.dataset['leaving'] = ''
  copy.inert = true
  copy.setAttribute('aria-hidden', 'true')
  copy.removeAttribute('id')
  for (const element of copy.querySelectorAll('[id]')) element.removeAttribute('id')
  for (const video of copy.querySelectorAll('video')) {
    const picture = new Image()
    picture.src = video.poster
    picture.alt = ''
    video.replaceWith(picture)
  }
  return copy
}
