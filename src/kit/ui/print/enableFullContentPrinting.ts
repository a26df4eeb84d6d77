import { isCtrlOrCmdShortcut } from '../../../lib/keys.ts'
import { getTopPanel } from '../../page/panelStack.ts'
import { getPageLayerStack } from '../../page/layers.ts'
import { setIsPrinting } from '../../page/printing.ts'
import { waitUntilContentLoaded } from './waitUntilContentLoaded.ts'
import './paper.css'

const PRINTED_ATTRIBUTE = 'data-qv-printed'
/** Maximum time that a browser needs to start printing after `print()` was called. */
const PRINT_TIMEOUT_MS = 3000

/**
 * Makes the browser print all content of the dialog, panel or conversation in front, and not only
 * what is scrolled into view. Returns a function that restores normal printing.
 */
export function enableFullContentPrinting(): () => void {
  const controller = new AbortController()
  const { signal } = controller
  const markedElements = new Set<Element>()
  let scrollPositions: readonly ScrollPosition[] = []
  let printTimeout: ReturnType<typeof setTimeout> | undefined
  const markForPrinting = (elements: Iterable<Element>, printRole: 'whole' | 'around') => {
    for (const element of elements) {
      if (markedElements.has(element)) continue
      markedElements.add(element)
      element.setAttribute(PRINTED_ATTRIBUTE, printRole)
    }
  }
  const handleBeforePrint = () => {
    clearTimeout(printTimeout)
    const frontElement = getElementToPrint()
    if (scrollPositions.length === 0) scrollPositions = getScrollPositions(frontElement)
    setIsPrinting(true)
    for (const scroller of getScrollableElements(frontElement))
      markForPrinting(getAncestorsUpTo(frontElement, scroller), 'whole')
    markForPrinting([frontElement], 'whole')
    markForPrinting(getAncestorsUpTo(document.body, frontElement), 'around')
  }
  const restorePageAfterPrinting = () => {
    for (const element of markedElements) element.removeAttribute(PRINTED_ATTRIBUTE)
    markedElements.clear()
    setIsPrinting(false)
    // Restore the scroll positions, which elements lose when they are expanded for printing.
    for (const { element, ...place } of scrollPositions)
      element.scrollTo({ ...place, behavior: 'instant' })
    scrollPositions = []
  }
  let isPreparing = false
  const printWhenContentLoaded = async () => {
    isPreparing = true
    clearTimeout(printTimeout)
    const frontElement = getElementToPrint()
    scrollPositions = getScrollPositions(frontElement)
    setIsPrinting(true)
    await waitUntilContentLoaded(frontElement)
    isPreparing = false
    if (signal.aborted) return
    window.print()
    // Safari's `print()` returns before printing starts, and no event fires if printing isn't
    // possible, so clean up after a timeout.
    printTimeout = setTimeout(restorePageAfterPrinting, PRINT_TIMEOUT_MS)
  }
  /**
   * Replaces the browser's own shortcut for printing, because some content has to be loaded first,
   * and the browser doesn't wait for it.
   */
  const handlePrintShortcut = (event: KeyboardEvent) => {
    if (!isPrintShortcut(event) || event.defaultPrevented) return
    event.preventDefault()
    if (!isPreparing) void printWhenContentLoaded()
  }
  window.addEventListener('keydown', handlePrintShortcut, { signal })
  window.addEventListener('beforeprint', handleBeforePrint, { signal })
  window.addEventListener('afterprint', restorePageAfterPrinting, { signal })
  return () => controller.abort()
}

/**
 * Returns whether the key is the shortcut for printing: Ctrl+P, or Cmd+P on a Mac, where Ctrl+P
 * moves the caret up.
 */
const isPrintShortcut = (event: KeyboardEvent) =>
  isCtrlOrCmdShortcut('p', event) && event.metaKey === /Mac|iPad/.test(navigator.userAgent)

interface ScrollPosition {
  element: Element
  top: number
  left: number
}

const getScrollPositions = (frontElement: Element): ScrollPosition[] =>
  [frontElement, ...frontElement.querySelectorAll('*')]
    .map((element) => ({ element, top: element.scrollTop, left: element.scrollLeft }))
    .filter(({ top, left }) => top !== 0 || left !== 0)

function getElementToPrint(): Element {
  const dialog = getPageLayerStack().getHostElement()
  if (dialog !== document.body) return dialog
  // Look for the preview of a file first. It is the only popover that is a `<section>`: menus and
  // small popovers are other elements.
  const side = document.querySelector('section[popover]') ?? getTopPanel()
  return side ?? document.querySelector('.qv-side-panel[data-open][data-narrow], main') ?? dialog
}

/** Returns the scrollable elements that only show a part of their content. */
const getScrollableElements = (frontElement: Element): Element[] =>
  [...frontElement.querySelectorAll('*')].filter((element) => {
    const { scrollHeight, clientHeight, scrollWidth, clientWidth } = element
    const isCut = scrollHeight > clientHeight || scrollWidth > clientWidth
    return isCut && /auto|scroll/.test(getComputedStyle(element).overflow)
  })

/** Returns an element and its ancestors up to `end`. */
function* getAncestorsUpTo(end: Element, element: Element): Generator<Element> {
  for (let at: Element | null = element; at && at !== end; at = at.parentElement) yield at
  yield end
}
