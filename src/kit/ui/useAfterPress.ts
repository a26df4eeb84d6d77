import { useEffect, useEffectEvent, useRef, useState } from 'react'

/**
 * For what moves its surroundings: `afterPress(() => showNotice())`. What is being pressed stays where it
 * is until the press has reached it.
 */
export function useAfterPress(): (run: () => void) => void {
  const isPressed = useRef(false)
  useEffect(() => {
    const note = ({ type }: MouseEvent) => {
      isPressed.current = type === 'mousedown'
    }
    window.addEventListener('mousedown', note, true)
    window.addEventListener('mouseup', note, true)
    return () => {
      window.removeEventListener('mousedown', note, true)
      window.removeEventListener('mouseup', note, true)
    }
  }, [])
  return (run) => {
    if (isPressed.current) window.addEventListener('mouseup', run, { capture: true, once: true })
    else run()
  }
}

/** The same for a value that tells whether such a thing shows. */
export function useBetweenPresses<Value>(value: Value): Value {
  const [shown, setShown] = useState(value)
  const afterPress = useAfterPress()
  const follow = useEffectEvent(() => afterPress(() => setShown(value)))
  useEffect(() => follow(), [value])
  return shown
}
