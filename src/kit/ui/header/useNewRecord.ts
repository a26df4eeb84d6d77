import { use, useEffect, useRef, type RefObject, type SyntheticEvent } from 'react'
import { OpenContext, WorkspaceContext } from '../../context/panelContexts.ts'
import { finishMoves, scrollMotion } from '../../motion/index.ts'
import { isText } from '../../page/focus.ts'
import { scrollerOf } from '../../page/scroller.ts'

/** Where somebody went to make a record, and which ones were there. */
interface Begun {
  level: string
  records: ReadonlySet<string | null>
}

/** By panel: its list may be drawn anew after the form. */
const ofPanels = new WeakMap<object, Begun>()

/**
 * Whoever comes back from making a record sees it in its list, wherever that has put it. Rows say which
 * one they are: `<Row data-qv-record="task 3" …>`. Those of a `LongList` do so only where it stays
 * meanwhile: one that comes anew draws others.
 */
export function useNewRecord(list: RefObject<Element | null>, level: string) {
  const panel = use(WorkspaceContext)
  const isOpen = use(OpenContext)
  const endLast = useRef<() => void>(undefined)
  useEffect(() => {
    const begun = panel && ofPanels.get(panel)
    if (!isOpen || begun?.level !== level || !list.current) return undefined
    return showNewRecord(list.current, begun.records, () => ofPanels.delete(panel!))
  }, [panel, isOpen, level, list])
  useEffect(() => () => endLast.current?.(), [])
  const recordsNow = () => new Set(rowsIn(list.current).map(nameOf))
  return {
    begin() {
      if (panel) ofPanels.set(panel, { level, records: recordsNow() })
    },
    /** A dialog over the list may make one as well. */
    onSubmitCapture({ target }: SyntheticEvent) {
      if (!list.current || !isOver(target, list.current)) return
      endLast.current?.()
      const end = showNewRecord(list.current, recordsNow(), () => {})
      // What comes much later is somebody else's.
      setTimeout(end, SAVE_TIMEOUT_MS)
      endLast.current = end
    },
  }
}

const SAVE_TIMEOUT_MS = 10_000

/** It stands in a dialog over the list. */
const isOver = (target: EventTarget | null, list: Element | null) =>
  target instanceof Element && target.closest('dialog') !== list?.closest('dialog')

const rowsIn = (list: Element | null) =>
  Array.from(list?.querySelectorAll('[data-qv-record]') ?? [])
const nameOf = (row: Element) => row.getAttribute('data-qv-record')

/** The list may still be to hear of it. Whoever goes on there meanwhile is left alone. */
function showNewRecord(list: Element, before: ReadonlySet<string | null>, onOver: () => void) {
  const controller = new AbortController()
  const { signal } = controller
  const leave = () => controller.abort()
  const end = () => {
    leave()
    onOver()
  }
  const known = new Set(before)
  const look = () => {
    const come = rowsIn(list).filter((each) => !known.has(nameOf(each)))
    const [row] = come
    // Several at once are a list that has only loaded now.
    if (come.length > 1) for (const each of come) known.add(nameOf(each))
    if (!row || come.length > 1) return
    end()
    // A form above it may just be folding.
    finishMoves()
    const { top, bottom } = row.getBoundingClientRect()
    const scroller = scrollerOf(list) ?? list
    const view = scroller.getBoundingClientRect()
    if (top >= view.top && bottom <= view.bottom) return
    // Safari would scroll back to where the form has left its caret.
    const selection = getSelection()
    if (selection?.isCollapsed && !isText(document.activeElement)) selection.removeAllRanges()
    scroller.scrollBy({ top: top - view.top - view.height / 3, behavior: scrollMotion() })
  }
  const watcher = new MutationObserver(look)
  signal.addEventListener('abort', () => watcher.disconnect())
  for (const type of ['pointerdown', 'keydown', 'wheel'])
    window.addEventListener(
      type,
      ({ target }) => rowsIn(list).length > 0 && !isOver(target, list) && end(),
      { signal, capture: true },
    )
  watcher.observe(list, { childList: true, subtree: true })
  look()
  return leave
}
