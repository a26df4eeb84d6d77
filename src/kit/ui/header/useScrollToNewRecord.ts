import { use, useEffect, useRef, type RefObject, type SyntheticEvent } from 'react'
import { OpenContext, WorkspaceContext } from '../../context/panelContexts.ts'
import { finishHeightAnimations, getScrollBehavior } from '../../motion/index.ts'
import { isTextField } from '../../page/focus.ts'
import { findScrollContainer } from '../../page/findScrollContainer.ts'

/**
 * The panel's level and the records in its list at the time when the user started to create a new
 * record.
 */
interface CreationStart {
  level: string
  records: ReadonlySet<string | null>
}

/**
 * For each panel, the records that its list contained when the user opened the form for a new one.
 * Stored outside the component, because the list may be unmounted while the form is displayed.
 */
const creationsByPanel = new WeakMap<object, CreationStart>()

/**
 * Scrolls to a new record when the user returns to its list. Rows need an attribute that identifies
 * them: `<Row data-qv-record="task 3" …>`. A `VirtualList` has to stay mounted in the meantime,
 * because a remounted one may not render the new row.
 */
export function useScrollToNewRecord(list: RefObject<Element | null>, panelLevel: string) {
  const panel = use(WorkspaceContext)
  const isOpen = use(OpenContext)
  const stopLastWatch = useRef<() => void>(undefined)
  useEffect(() => {
    const creation = panel && creationsByPanel.get(panel)
    if (!isOpen || creation?.level !== panelLevel || !list.current) return undefined
    return scrollWhenRecordIsAdded(list.current, creation.records, () =>
      creationsByPanel.delete(panel!),
    )
  }, [panel, isOpen, panelLevel, list])
  useEffect(() => () => stopLastWatch.current?.(), [])
  const getRecordNames = () => new Set(getRecordRows(list.current).map(getRecordName))
  return {
    rememberExistingRecords() {
      if (panel) creationsByPanel.set(panel, { level: panelLevel, records: getRecordNames() })
    },
    /**
     * Called when any form in the panel is submitted. If the form is in a dialog on top of the
     * list, scrolls to the record that it adds.
     */
    onSubmitCapture({ target }: SyntheticEvent) {
      if (!list.current || !isInDifferentDialog(target, list.current)) return
      stopLastWatch.current?.()
      const end = scrollWhenRecordIsAdded(list.current, getRecordNames(), () => {})
      // Stop waiting after a while, because a record that appears much later was created by someone
      // else.
      setTimeout(end, SAVE_TIMEOUT_MS)
      stopLastWatch.current = end
    },
  }
}

const SAVE_TIMEOUT_MS = 10_000

/**
 * Whether the target of an event is in another dialog than the list, such as a dialog on top of it.
 */
const isInDifferentDialog = (target: EventTarget | null, list: Element | null) =>
  target instanceof Element && target.closest('dialog') !== list?.closest('dialog')

const getRecordRows = (list: Element | null) =>
  Array.from(list?.querySelectorAll('[data-qv-record]') ?? [])
const getRecordName = (row: Element) => row.getAttribute('data-qv-record')

/**
 * Waits until a new record appears in the list, and scrolls to it. Stops waiting if the user
 * clicks, scrolls or presses a key in the meantime, except in a dialog on top of the list.
 */
function scrollWhenRecordIsAdded(
  list: Element,
  knownRecords: ReadonlySet<string | null>,
  onFinished: () => void,
) {
  const controller = new AbortController()
  const { signal } = controller
  const stopWaitingForRecord = () => controller.abort()
  const finishWaitingForRecord = () => {
    stopWaitingForRecord()
    onFinished()
  }
  const knownNames = new Set(knownRecords)
  const scrollToRecordIfAdded = () => {
    const newRows = getRecordRows(list).filter((each) => !knownNames.has(getRecordName(each)))
    const [row] = newRows
    // If several records are new at once, the list has only just loaded, so don't scroll.
    if (newRows.length > 1) for (const each of newRows) knownNames.add(getRecordName(each))
    if (!row || newRows.length > 1) return
    finishWaitingForRecord()
    // The form above the list may still be collapsing. End its animation before measuring the new
    // row's position.
    finishHeightAnimations()
    const { top, bottom } = row.getBoundingClientRect()
    const scroller = findScrollContainer(list) ?? list
    const view = scroller.getBoundingClientRect()
    if (top >= view.top && bottom <= view.bottom) return
    // Remove the selection. Otherwise, Safari would scroll back to where the caret was in the form.
    const selection = getSelection()
    if (selection?.isCollapsed && !isTextField(document.activeElement)) selection.removeAllRanges()
    scroller.scrollBy({ top: top - view.top - view.height / 3, behavior: getScrollBehavior() })
  }
  const watcher = new MutationObserver(scrollToRecordIfAdded)
  signal.addEventListener('abort', () => watcher.disconnect())
  for (const type of ['pointerdown', 'keydown', 'wheel'])
    window.addEventListener(
      type,
      ({ target }) => {
        if (getRecordRows(list).length > 0 && !isInDifferentDialog(target, list))
          finishWaitingForRecord()
      },
      { signal, capture: true },
    )
  watcher.observe(list, { childList: true, subtree: true })
  scrollToRecordIfAdded()
  return stopWaitingForRecord
}
