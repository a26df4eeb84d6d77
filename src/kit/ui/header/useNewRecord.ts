import { use, useEffect, useRef, type RefObject, type SyntheticEvent } from 'react'
import { OpenContext, WorkspaceContext } from '../../context/panelContexts.ts'
import { finishMoves, scrollMotion } from '../../motion/index.ts'
import { isText } from '../../page/focus.ts'
import { scrollerOf } from '../../page/scroller.ts'

/** The level from which the user went to create a record, and the records that existed. */
interface Begun {
  level: string
  records: ReadonlySet<string | null>
}

/** By panel, because its list may be remounted after the form. */
const ofPanels = new WeakMap<object, Begun>()

/**
 * Scrolls to a new record when the user returns to its list. Rows need an attribute that identifies
 * them: `<Row data-qv-record="task 3" …>`. In a `LongList`, this only works if it stays mounted in
 * the meantime, because a new one renders other rows.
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
    /** A dialog on top of the list can create a record, too. */
    onSubmitCapture({ target }: SyntheticEvent) {
      if (!list.current || !isOver(target, list.current)) return
      endLast.current?.()
      const end = showNewRecord(list.current, recordsNow(), () => {})
      // A record that appears much later was created by someone else.
      setTimeout(end, SAVE_TIMEOUT_MS)
      endLast.current = end
    },
  }
}

const SAVE_TIMEOUT_MS = 10_000

/** Whether the target is in a dialog on top of the list. */
const isOver = (target: EventTarget | null, list: Element | null) =>
  target instanceof Element && target.closest('dialog') !== list?.closest('dialog')

const rowsIn = (list: Element | null) =>
  Array.from(list?.querySelectorAll('[data-qv-record]') ?? [])
const nameOf = (row: Element) => row.getAttribute('data-qv-record')

/** Waits until the list has the new record, or until the user continues in the list. */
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
    // If there are several at once, the list has only just loaded.
    if (come.length > 1) for (const each of come) known.add(nameOf(each))
    if (!row || come.length > 1) return
    end()
    // A form above the list may still be collapsing.
    finishMoves()
    const { top, bottom } = row.getBoundingClientRect()
    const scroller = scrollerOf(list) ?? list
    const view = scroller.getBoundingClientRect()
    if (top >= view.top && bottom <= view.bottom) return
    // Otherwise, Safari would scroll back to where the caret was in the form.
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
