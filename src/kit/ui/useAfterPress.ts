import { useEffect, useEffectEvent, useState } from 'react'

/**
 * For what moves its surroundings: `afterPress(() => showNotice())`. What is being pressed stays where it
 * is until the press has reached it.
 */
export function useAfterPress(): (run: () => void) => void {
  useEffect(() => {
    // They are the page's: the same one is added once.
    for (const type of STEPS) window.addEventListener(type, note, true)
  }, [])
  return afterPress
}

/** A drag, a scroll and the browser's own menu end without a `mouseup`. */
const STEPS = ['pointerdown', 'pointerup', 'mouseup', 'pointercancel', 'contextmenu']

/** What a finger has pressed hears of it after `pointerup`, if at all. */
const MAX_TAP_MS = 400

let isPressed = false
let ending: ReturnType<typeof setTimeout> | undefined
let waiting: (() => void)[] = []

function afterPress(run: () => void) {
  if (isPressed) waiting.push(run)
  else run()
}

function note({ type }: Event) {
  clearTimeout(ending)
  if (type === 'pointerdown') isPressed = true
  else if (type === 'pointerup') ending = setTimeout(end, MAX_TAP_MS)
  // The click comes right behind it.
  else if (type === 'mouseup') ending = setTimeout(end)
  else end()
}

function end() {
  isPressed = false
  const runs = waiting
  waiting = []
  for (const run of runs) run()
}

/** The same for a value that tells whether such a thing shows. */
export function useBetweenPresses<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const afterPress = useAfterPress()
  const follow = useEffectEvent(() => afterPress(() => setShown(value)))
  useEffect(() => follow(), [value])
  return shown
}
