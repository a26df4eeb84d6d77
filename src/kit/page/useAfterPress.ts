import { useEffect, useEffectEvent, useState } from 'react'

/**
 * For changes that move the elements around them: `afterPress(() => showNotice())`. If the user is
 * clicking something, they wait until the click is complete.
 */
export function useAfterPress(): (run: () => void) => void {
  useEffect(listen, [])
  return afterPress
}

/** The same for code outside of components. */
export function watchPresses(): (run: () => void) => void {
  listen()
  return afterPress
}

/**
 * For changes that have to be made before the click: if "Close" takes the focus from a text field,
 * the text is already being saved, so the user isn't asked about unsaved changes.
 */
export function useBeforeClick(): (run: () => void) => void {
  useEffect(listen, [])
  return beforeClick
}

/** The listeners are shared by the whole page. Adding the same one twice has no effect. */
function listen() {
  for (const type of STEPS) window.addEventListener(type, note, true)
}

/** Drags, scrolling and context menus have no `mouseup`. In Safari, drags only have `dragend`. */
const STEPS = ['pointerdown', 'pointerup', 'mouseup', 'pointercancel', 'dragend', 'contextmenu']

/** After a tap, the mouse events follow `pointerup` within this time, if at all. */
const MAX_TAP_MS = 400

let isPressed = false
let ending: ReturnType<typeof setTimeout> | undefined
const forClick: (() => void)[] = []
const forEnd: (() => void)[] = []

const waitIn = (waiting: (() => void)[]) => (run: () => void) => {
  if (isPressed) waiting.push(run)
  else run()
}
const beforeClick = waitIn(forClick)
const afterPress = waitIn(forEnd)

function note({ type, target }: Event) {
  clearTimeout(ending)
  // In Safari, a select may not report the end of a press.
  if (type === 'pointerdown' && !(target instanceof HTMLSelectElement)) isPressed = true
  else if (type === 'pointerup') ending = setTimeout(end, MAX_TAP_MS)
  else if (type === 'mouseup') {
    runAll(forClick)
    // The click follows immediately.
    ending = setTimeout(end)
  } else end()
}

function end() {
  isPressed = false
  runAll(forClick)
  runAll(forEnd)
}

const runAll = (waiting: (() => void)[]) => waiting.splice(0).forEach((run) => run())

/**
 * For a value that shows or hides something and moves the elements around it. Returns the new value
 * once no click is in progress.
 */
export function useBetweenPresses<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const beforeClick = useBeforeClick()
  const follow = useEffectEvent(() => beforeClick(() => setShown(value)))
  useEffect(() => follow(), [value])
  return shown
}
