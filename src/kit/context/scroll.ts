import { noteRows } from '../page/dropUnseenPresses.ts'
import { holdRow, scrolls } from './holdRow.ts'

/** So long after it has moved, a hand may be about to press. */
const HAND_MS = 500

export interface KeptScroll {
  /** Call it before an answer is drawn: what comes in above the row that is read doesn't move that. */
  holdRows(): void
  /** Puts everything back to where it was. */
  restore(): void
}

/** Remembers how far everything in `root` is scrolled. */
export function keepScroll(root: Element): KeptScroll {
  const places = placesIn(root)
  // While the old place can still be reached, a scroll is the user's own and counts.
  const follow = ({ target }: Event) => {
    if (!(target instanceof Element)) return
    const place = places.get(target)
    if (!place || canReach(target, place)) places.set(target, placeOf(target))
  }
  root.addEventListener('scroll', follow, { capture: true, passive: true })
  let hand: MouseEvent | null = null
  const followHand = (event: Event) => {
    if (event instanceof MouseEvent) hand = event
  }
  root.addEventListener('pointermove', followHand, { capture: true, passive: true })

  let held: [scroller: Element, bringBack: () => boolean][] = []
  let drawing: ReturnType<typeof setTimeout> | undefined
  let endDrawing: (() => void) | null = null
  const putBack = () => {
    endDrawing?.()
    endDrawing = null
    for (const [scroller, bringBack] of held.splice(0))
      if (bringBack()) places.set(scroller, placeOf(scroller))
  }
  return {
    holdRows() {
      if (!endDrawing) {
        endDrawing = noteRows(root)
        // A list at its top shows what has come in there, unless somebody is about to press in it.
        const scrolled = [...places.keys()].filter(({ scrollTop }) => scrollTop > 0)
        const below = scrollerBelow(hand)
        const scrollers = new Set(below ? [...scrolled, below] : scrolled)
        held = Array.from(scrollers, (scroller) => [
          scroller,
          holdRow(scroller, scroller === below ? hand?.clientY : undefined),
        ])
      }
      // The answer is written right after this, and drawn in the next turn.
      queueMicrotask(() => {
        clearTimeout(drawing)
        drawing = setTimeout(putBack)
      })
    },
    restore() {
      root.removeEventListener('scroll', follow, { capture: true })
      root.removeEventListener('pointermove', followHand, { capture: true })
      // The others may be on their way by the user's hand.
      const lost = [...places].filter(([element, place]) => !isAt(element, place))
      requestAnimationFrame(() => {
        for (const [element] of lost) if (element.isConnected) element.scrollTo(places.get(element))
      })
    },
  }
}

/** Firefox forgets how far something is scrolled while that isn't drawn: the answer puts it back. */
export function keepWhileHidden(root: Element): () => void {
  const places = placesIn(root)
  return () => {
    for (const [element, place] of places) element.scrollTo({ ...place, behavior: 'instant' })
  }
}

/** Where all that is scrolled in `root` stands. */
function placesIn(root: Element): Map<Element, Place> {
  const places = new Map<Element, Place>()
  for (const element of [root, ...root.querySelectorAll('*')])
    if (element.scrollTop > 0 || element.scrollLeft > 0) places.set(element, placeOf(element))
  return places
}

/** What scrolls below a hand that is on its way. */
function scrollerBelow(hand: Event | null): Element | null {
  if (!hand || performance.now() - hand.timeStamp > HAND_MS) return null
  let box = hand.target instanceof Element ? hand.target : null
  while (box && !scrolls(box)) box = box.parentElement
  return box
}

interface Place {
  top: number
  left: number
}

const placeOf = ({ scrollTop, scrollLeft }: Element): Place => ({
  top: scrollTop,
  left: scrollLeft,
})

const isAt = ({ scrollTop, scrollLeft }: Element, { top, left }: Place) =>
  scrollTop === top && scrollLeft === left

const canReach = (element: Element, { top, left }: Place) =>
  element.scrollHeight - element.clientHeight >= top &&
  element.scrollWidth - element.clientWidth >= left
