import { useEffect, useEffectEvent, useState } from 'react'

/**
 * Returns `afterClick(run)`, for changes that move the elements around them: while the user is
 * clicking something, `run` waits until the click is complete.
 */
export function useAfterClick(): (run: () => void) => void {
  useEffect(addListeners, [])
  return afterClick
}

/** Like `useAfterClick`, for code outside of components. */
export function createAfterClick(): (run: () => void) => void {
  addListeners()
  return afterClick
}

/**
 * Returns `beforeClick(run)`, for changes that have to be made right before a click is handled: if
 * "Close" takes the focus from a text field, the text is already being saved, so the user isn't
 * asked about unsaved changes.
 */
export function useBeforeClick(): (run: () => void) => void {
  useEffect(addListeners, [])
  return beforeClick
}

/** The listeners are shared by the whole page. Adding the same one twice has no effect. */
function addListeners() {
  for (const type of CLICK_EVENTS) window.addEventListener(type, handleClickEvent, true)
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

const createQueuedRunner = (queue: (() => void)[]) => (run: () => void) => {
  if (isPressed) queue.push(run)
  else run()
}
const beforeClick = createQueuedRunner(beforeClickQueue)
const afterClick = createQueuedRunner(afterClickQueue)

function handleClickEvent({ type, target }: Event) {
  clearTimeout(endTimer)
  // Ignore presses on a select, because Safari may not report their end.
  if (type === 'pointerdown' && !(target instanceof HTMLSelectElement)) isPressed = true
  else if (type === 'pointerup') endTimer = setTimeout(endClick, MAX_TAP_MS)
  else if (type === 'mouseup') {
    runAll(beforeClickQueue)
    // Wait for the next task, because the browser fires `click` right after `mouseup`.
    endTimer = setTimeout(endClick)
  } else endClick()
}

function endClick() {
  isPressed = false
  runAll(beforeClickQueue)
  runAll(afterClickQueue)
}

const runAll = (queue: (() => void)[]) => queue.splice(0).forEach((run) => run())

/**
 * For a value that shows or hides something and moves the elements around it. Returns the new value
 * once no click is in progress.
 */
export function useValueBetweenClicks<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const beforeClick = useBeforeClick()
  const update = useEffectEvent(() => beforeClick(() => setShown(value)))
  useEffect(() => update(), [value])
  return shown
}
