import { canAnimate, HEIGHT_TIMING, onReducedMotion } from './timing.ts'

interface Move {
  open: boolean
  /** Ends the animation in its final state. */
  finish(): void
  /** Ends the animation without its final state, because another one follows. */
  drop(): void
}

const moves = new Map<HTMLElement, Move>()

/** Returns whether an element is opening or closing, and undefined if it isn't moving. */
export const headingOf = (element: HTMLElement): boolean | undefined => moves.get(element)?.open

export function finishMoves(): void {
  for (const move of moves.values()) move.finish()
}

/**
 * Animates an element between the height of its content and its closed height. It starts from the
 * current height, so a second click reverses the animation. The content must already be rendered.
 * `settle` sets the final state, immediately if there is no animation.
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
  // With `hidden`, the content could still scroll, for example because of the focus, and move away
  // from the pointer.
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
