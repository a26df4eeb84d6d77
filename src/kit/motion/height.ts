import { canAnimate, HEIGHT_TIMING, onReducedMotion } from './timing.ts'

interface Move {
  open: boolean
  /** Ends now, in the state it was heading for. */
  finish(): void
  /** Ends now and leaves the state to whoever moves the element next. */
  drop(): void
}

const moves = new Map<HTMLElement, Move>()

/** Where a moving element is heading; undefined when it stands still. */
export const headingOf = (element: HTMLElement): boolean | undefined => moves.get(element)?.open

export function finishMoves(): void {
  for (const move of moves.values()) move.finish()
}

/**
 * Moves an element's height between its content's and the closed one, from where it stands now:
 * a second press reverses the motion. The content must be there already; `settle` puts the element
 * into its final state, at once where nothing may move.
 */
export function moveHeight(
  element: HTMLElement,
  open: boolean,
  closedHeight: () => number,
  settle: () => void,
): void {
  const running = moves.get(element)
  const start = running || !open ? heightOf(element) : closedHeight()
  running?.drop()
  if (!canAnimate(element)) return settle()

  const end = open ? heightOf(element) : closedHeight()
  const { overflow } = element.style
  // Hidden content can still be scrolled, by the focus for instance, and would slip from the pointer.
  element.style.overflow = 'clip'
  const animation = element.animate(
    { height: [`${start}px`, `${end}px`] },
    { ...HEIGHT_TIMING, fill: 'forwards' },
  )
  const move: Move = {
    open,
    drop() {
      moves.delete(element)
      stopWatching()
      element.style.overflow = overflow
      animation.cancel()
    },
    finish() {
      if (moves.get(element) !== move) return
      settle()
      move.drop()
    },
  }
  const stopWatching = onReducedMotion(move.finish)
  moves.set(element, move)
  animation.finished.then(move.finish, move.finish)
}

const heightOf = (element: HTMLElement) => element.getBoundingClientRect().height
