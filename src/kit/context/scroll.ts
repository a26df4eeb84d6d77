/** Remembers how far everything in `root` is scrolled; what it returns puts that back. */
export function keepScroll(root: Element): () => void {
  const places = new Map<Element, Place>()
  for (const element of [root, ...root.querySelectorAll('*')])
    if (element.scrollTop > 0 || element.scrollLeft > 0) places.set(element, placeOf(element))

  // While the old place can still be reached, a scroll is the user's own and counts.
  const follow = ({ target }: Event) => {
    const place = target instanceof Element && places.get(target)
    if (place && canReach(target, place)) places.set(target, placeOf(target))
  }
  root.addEventListener('scroll', follow, { capture: true, passive: true })

  return () => {
    root.removeEventListener('scroll', follow, { capture: true })
    requestAnimationFrame(() => {
      for (const [element, place] of places) if (element.isConnected) element.scrollTo(place)
    })
  }
}

interface Place {
  top: number
  left: number
}

const placeOf = ({ scrollTop, scrollLeft }: Element): Place => ({
  top: scrollTop,
  left: scrollLeft,
})

const canReach = (element: Element, { top, left }: Place) =>
  element.scrollHeight - element.clientHeight >= top &&
  element.scrollWidth - element.clientWidth >= left
