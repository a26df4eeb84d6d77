import { isCommand } from '../../../lib/keys.ts'
import { frontSheet } from '../../page/cover.ts'
import { pageLayers } from '../../page/layers.ts'
import { setPrinting } from '../../page/printing.ts'
import { whenShown } from './whenShown.ts'
import './paper.css'

const MARK = 'data-qv-printed'
/** How long it can take a browser to start printing. */
const LATEST_MS = 3000

/**
 * Lets the browser print all of what is in front: a dialog, a panel, or the conversation. Returns a
 * function that stops this.
 */
export function followPrinting(): () => void {
  const listening = new AbortController()
  const { signal } = listening
  const marked = new Set<Element>()
  let places: readonly Place[] = []
  let givingUp: ReturnType<typeof setTimeout> | undefined
  const mark = (path: Iterable<Element>, as: 'whole' | 'around') => {
    for (const element of path) {
      if (marked.has(element)) continue
      marked.add(element)
      element.setAttribute(MARK, as)
    }
  }
  const begin = () => {
    clearTimeout(givingUp)
    const front = frontOfPage()
    if (places.length === 0) places = placesIn(front)
    setPrinting(true)
    for (const scroller of scrollersIn(front)) mark(pathTo(front, scroller), 'whole')
    mark([front], 'whole')
    mark(pathTo(document.body, front), 'around')
  }
  const end = () => {
    for (const element of marked) element.removeAttribute(MARK)
    marked.clear()
    setPrinting(false)
    // Elements that were expanded for printing have lost their scroll position.
    for (const { element, ...place } of places) element.scrollTo({ ...place, behavior: 'instant' })
    places = []
  }
  let isPreparing = false
  const print = async () => {
    isPreparing = true
    clearTimeout(givingUp)
    const front = frontOfPage()
    places = placesIn(front)
    setPrinting(true)
    await whenShown(front)
    isPreparing = false
    if (signal.aborted) return
    window.print()
    // Safari starts to print later. If printing isn't possible, there is no event for it.
    givingUp = setTimeout(end, LATEST_MS)
  }
  /** Distant content has to be loaded first, and the browser doesn't wait for it. */
  const onKeyDown = (event: KeyboardEvent) => {
    if (!isPrintKey(event) || event.defaultPrevented) return
    event.preventDefault()
    if (!isPreparing) void print()
  }
  window.addEventListener('keydown', onKeyDown, { signal })
  window.addEventListener('beforeprint', begin, { signal })
  window.addEventListener('afterprint', end, { signal })
  return () => listening.abort()
}

/** On a Mac, Ctrl+P moves the caret to the line above. */
const isPrintKey = (event: KeyboardEvent) =>
  isCommand('p', event) && event.metaKey === /Mac|iPad/.test(navigator.userAgent)

interface Place {
  element: Element
  top: number
  left: number
}

const placesIn = (front: Element): Place[] =>
  [front, ...front.querySelectorAll('*')]
    .map((element) => ({ element, top: element.scrollTop, left: element.scrollLeft }))
    .filter(({ top, left }) => top !== 0 || left !== 0)

function frontOfPage(): Element {
  const dialog = pageLayers().host()
  if (dialog !== document.body) return dialog
  // The preview of a file. Menus and small popovers aren't sections.
  const side = document.querySelector('section[popover]') ?? frontSheet()
  return side ?? document.querySelector('.qv-side-panel[data-open][data-narrow], main') ?? dialog
}

/** Returns the elements that only show a part of their content. */
const scrollersIn = (front: Element): Element[] =>
  [...front.querySelectorAll('*')].filter((element) => {
    const { scrollHeight, clientHeight, scrollWidth, clientWidth } = element
    const isCut = scrollHeight > clientHeight || scrollWidth > clientWidth
    return isCut && /auto|scroll/.test(getComputedStyle(element).overflow)
  })

/** Returns an element and its ancestors up to `end`. */
function* pathTo(end: Element, element: Element): Generator<Element> {
  for (let at: Element | null = element; at && at !== end; at = at.parentElement) yield at
  yield end
}
