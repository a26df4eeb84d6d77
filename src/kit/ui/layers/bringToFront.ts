/** Of all that lies at the page's side, marked `data-qv-at-side`, what was opened last is on top. */
export function bringToFront(element: HTMLElement): void {
  const layerOf = (each: Element) => Number(getComputedStyle(each).zIndex)
  const others = [...document.querySelectorAll('[data-qv-at-side]')].filter(
    (each) => each !== element,
  )
  const highest = Math.max(0, ...others.map(layerOf))
  if (highest >= layerOf(element)) element.style.zIndex = String(highest + 1)
}
