import { useEffect, useEffectEvent, useState } from 'react'

/**
 * Returns `afterClick(run)`, for changes that make controls move. If the user is in the middle of a
 * click, `run` waits until the click is complete, so that it doesn't miss its target.
 */
export function useRunAfterClick(): (run: () => void) => void {
  useEffect(addClickListeners, [])
  return afterClick
}

/** Like `useRunAfterClick`, for code outside of components. */
export function createAfterClickScheduler(): (run: () => void) => void {
  addClickListeners()
  return afterClick
}

/**
 * Returns `beforeClick(run)`. While the user is clicking something, `run` waits until right before
 * the click is handled. For example, a text field that loses the focus to a "Close" button can
 * start saving before the panel closes, so the user isn't asked about unsaved changes.
 */
export function useRunBeforeClick(): (run: () => void) => void {
  useEffect(addClickListeners, [])
  return beforeClick
}

/** The listeners are shared by the whole page. Adding the same one twice has no effect. */
function addClickListeners() {
  for (const type of CLICK_EVENTS) window.addEventListener(type, trackClickAndRunQueues, true)
}

/**
 * Events that start or end a click. There is no `mouseup` if the press turns into a drag, scrolls
 * the page or opens a context menu. In Safari, a drag only fires `dragend`.
 */
const CLICK_EVENTS = [
  'pointerdown',
  'pointerup',
  'mouseup',
  'pointercancel',
  'dragend',
  'contextmenu',
]

/**
 * How long to wait for `mouseup` after `pointerup`, in milliseconds. After a tap, browsers fire it
 * with a delay or not at all.
 */
const MAX_TAP_MS = 400

let isPressed = false
let endTimer: ReturnType<typeof setTimeout> | undefined
const beforeClickQueue: (() => void)[] = []
const afterClickQueue: (() => void)[] = []

const createPointerReleaseScheduler = (queue: (() => void)[]) => (run: () => void) => {
  if (isPressed) queue.push(run)
  else run()
}
const beforeClick = createPointerReleaseScheduler(beforeClickQueue)
const afterClick = createPointerReleaseScheduler(afterClickQueue)

function trackClickAndRunQueues({ type, target }: Event) {
  clearTimeout(endTimer)
  // Ignore presses on a select, because Safari may not report their end.
  if (type === 'pointerdown' && !(target instanceof HTMLSelectElement)) isPressed = true
  else if (type === 'pointerup') endTimer = setTimeout(endClickAndRunQueues, MAX_TAP_MS)
  else if (type === 'mouseup') {
    runAndClearQueue(beforeClickQueue)
    // The browser fires `click` right after `mouseup`. The timeout lets that event be handled
    // first.
    endTimer = setTimeout(endClickAndRunQueues)
  } else endClickAndRunQueues()
}

function endClickAndRunQueues() {
  isPressed = false
  runAndClearQueue(beforeClickQueue)
  runAndClearQueue(afterClickQueue)
}

const runAndClearQueue = (queue: (() => void)[]) => queue.splice(0).forEach((run) => run())

/**
 * For a value that shows or hides something and so moves other elements. If it changes while the
 * pointer is pressed, returns the old value until the pointer is released, so that the click
 * doesn't miss its target.
 */
export function useValueDelayedDuringClick<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const beforeClick = useRunBeforeClick()
  const update = useEffectEvent(() => beforeClick(() => setShown(value)))
  useEffect(() => update(), [value])
  return shown
}
