import { useEffect, useEffectEvent, useState } from 'react'

/**
 * Returns `afterClick(run)`, for changes that move the elements around them: while the user is
 * clicking something, `run` waits until the click is complete.
 */
export function useRunAfterClick(): (run: () => void) => void {
  useEffect(addClickListeners, [])
  return afterClick
}

/** Like `useRunAfterClick`, for code outside of components. */
export function createDeferUntilClickEnds(): (run: () => void) => void {
  addClickListeners()
  return afterClick
}

/**
 * Returns `beforeClick(run)`, for changes that have to be made right before a click is handled: if
 * "Close" takes the focus from a text field, the text is already being saved, so the user isn't
 * asked about unsaved changes.
 */
export function useRunBeforeClick(): (run: () => void) => void {
  useEffect(addClickListeners, [])
  return beforeClick
}

/** The listeners are shared by the whole page. Adding the same one twice has no effect. */
function addClickListeners() {
  for (const type of CLICK_EVENTS) window.addEventListener(type, handlePointerOrMouseEvent, true)
}

/**
 * Events that start or end a click. Drags, scrolling and context menus end without `mouseup`. In
 * Safari, drags only have `dragend`.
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
 * After a tap, the browser sends its mouse events within this time after `pointerup`, if at all.
 */
const MAX_TAP_MS = 400

let isPressed = false
let endTimer: ReturnType<typeof setTimeout> | undefined
const beforeClickQueue: (() => void)[] = []
const afterClickQueue: (() => void)[] = []

const createDeferUntilPointerRelease = (queue: (() => void)[]) => (run: () => void) => {
  if (isPressed) queue.push(run)
  else run()
}
const beforeClick = createDeferUntilPointerRelease(beforeClickQueue)
const afterClick = createDeferUntilPointerRelease(afterClickQueue)

function handlePointerOrMouseEvent({ type, target }: Event) {
  clearTimeout(endTimer)
  // Ignore presses on a select, because Safari may not report their end.
  if (type === 'pointerdown' && !(target instanceof HTMLSelectElement)) isPressed = true
  else if (type === 'pointerup') endTimer = setTimeout(endClickAndRunQueues, MAX_TAP_MS)
  else if (type === 'mouseup') {
    runAndClearQueue(beforeClickQueue)
    // Wait for the next task, because the browser fires `click` right after `mouseup`.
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
 * For a value that shows or hides something and moves the elements around it. If the value changes
 * during a click, returns the new value only once the pointer is released, right before the click
 * is handled.
 */
export function useValueDelayedDuringClick<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const beforeClick = useRunBeforeClick()
  const update = useEffectEvent(() => beforeClick(() => setShown(value)))
  useEffect(() => update(), [value])
  return shown
}
