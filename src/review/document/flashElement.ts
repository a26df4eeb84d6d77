/**
 * Draws attention to an element by briefly showing a ring around it, in the element's own color.
 */
export function flashElement(element: Element): void {
  const createRing = (width: number) => ({
    boxShadow: `0 0 0 ${width}px var(--qv-risk, currentcolor)`,
  })
  element.animate?.([createRing(4), createRing(6), createRing(0)], {
    duration: 1400,
    easing: 'ease-out',
  })
}
