import { useEffect, useEffectEvent, useState } from 'react'

/**
 * For what moves its surroundings: `afterPress(() => showNotice())`. What is being pressed stays where it
 * is until the press has reached it.
 */
export function useAfterPress(): (run: () => void) => void {
  useEffect(listen, [])
  return afterPress
}

/** The same for what is no component. */
export function watchPresses(): (run: () => void) => void {
  listen()
  return afterPress
}

/**
 * For what the click has to find done: a text that “Close” takes the focus from is being saved by then, so
 * nobody is asked about it.
 */
export function useBeforeClick(): (run: () => void) => void {
  useEffect(listen, [])
  return beforeClick
}

/** They are the page's: the same one is added once. */
function listen() {
  for (const type of STEPS) window.addEventListener(type, note, true)
}

/** A drag, a scroll and the browser's own menu end without a `mouseup`, in Safari a drag with `dragend` alone. */
const STEPS = ['pointerdown', 'pointerup', 'mouseup', 'pointercancel', 'dragend', 'contextmenu']

/** What a finger has pressed hears of it after `pointerup`, if at all. */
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
  // A list of choices may keep the end of its press to itself, as in Safari.
  if (type === 'pointerdown' && !(target instanceof HTMLSelectElement)) isPressed = true
  else if (type === 'pointerup') ending = setTimeout(end, MAX_TAP_MS)
  else if (type === 'mouseup') {
    runAll(forClick)
    // The click comes right behind it.
    ending = setTimeout(end)
  } else end()
}

function end() {
  isPressed = false
  runAll(forClick)
  runAll(forEnd)
}

const runAll = (waiting: (() => void)[]) => waiting.splice(0).forEach((run) => run())

/** For a value that tells whether something shows that moves its surroundings. */
export function useBetweenPresses<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const beforeClick = useBeforeClick()
  const follow = useEffectEvent(() => beforeClick(() => setShown(value)))
  useEffect(() => follow(), [value])
  return shown
}
