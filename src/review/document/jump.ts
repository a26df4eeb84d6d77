import { useEffect } from 'react'
import { scrollMotion } from '../../kit/motion/index.ts'
import type { Id } from '../record/review.ts'

/** The wish to see a finding's place; `times` grows with each one. */
export interface Jump {
  findingId: Id
  times: number
}

export const NO_JUMP: Jump = { findingId: 0, times: 0 }

/** Whoever comes into the page later must not follow an old one. */
const followedJumps = new WeakSet<Jump>()

const FLASH_MS = 1400

/**
 * Brings the mark that a jump leads to into the middle of the view, and the focus with it.
 * `find` answers its elements, the first of which takes the focus.
 */
export function useJump(jump: Jump, find: (findingId: Id) => readonly HTMLElement[]): void {
  useEffect(() => {
    if (jump.times === 0 || followedJumps.has(jump)) return undefined
    // A pane that was hidden has to be there first.
    const frame = requestAnimationFrame(() => {
      const marks = find(jump.findingId)
      const [first] = marks
      if (!first) return
      followedJumps.add(jump)
      centre(first)
      first.focus({ preventScroll: true })
      marks.forEach(flash)
    })
    return () => cancelAnimationFrame(frame)
  })
}

function centre(element: HTMLElement) {
  lastGlide.abort()
  lastGlide = new AbortController()
  const box = element.getBoundingClientRect()
  const behavior = Math.abs(box.top) < 2 * window.innerHeight ? scrollMotion() : 'instant'
  if (behavior !== 'instant') {
    glideTo(element)
    return
  }
  element.scrollIntoView({ block: 'center', behavior })
  keepCentred(element, SETTLED_AFTER_FRAMES)
}

let lastGlide = new AbortController()

/** What is drawn on the way moves the place: from where the scroll has ended it goes on, unless the user does. */
function glideTo(element: HTMLElement) {
  const over = lastGlide
  const options = { capture: true, passive: true, signal: over.signal }
  const glide = () => element.scrollIntoView({ block: 'center', behavior: scrollMotion() })
  let endedAt = Infinity
  const goOn = ({ target }: Event) => {
    if (!(target instanceof Node && target.contains(element))) return
    const { top } = element.getBoundingClientRect()
    if (Math.abs(top - endedAt) < 1) over.abort()
    else glide()
    endedAt = top
  }
  window.addEventListener('scrollend', goOn, options)
  for (const press of ['wheel', 'touchstart', 'pointerdown', 'keydown'])
    window.addEventListener(press, () => over.abort(), options)
  glide()
}

/** Pages that come near only now take their real height, which moves the place away again. */
function keepCentred(element: HTMLElement, frames: number) {
  if (frames === 0) return
  requestAnimationFrame(() => {
    element.scrollIntoView({ block: 'center', behavior: 'instant' })
    keepCentred(element, frames - 1)
  })
}

const SETTLED_AFTER_FRAMES = 4

/** A ring in the element's own colour. */
export function flash(element: Element): void {
  const ring = (width: number) => ({ boxShadow: `0 0 0 ${width}px var(--qv-risk, currentcolor)` })
  element.animate?.([ring(4), ring(6), ring(0)], { duration: FLASH_MS, easing: 'ease-out' })
}
