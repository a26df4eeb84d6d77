import {
  KeyboardSensor,
  PointerSensor,
  type KeyboardSensorProps,
  type PointerSensorProps,
} from '@dnd-kit/core'
import { flushSync } from 'react-dom'

/**
 * Detects drags by mouse and touch. Drops a record where the user has released it, even if that was
 * right after the last move and the page is busy.
 */
export class ImmediatePointerSensor extends PointerSensor {
  constructor(props: PointerSensorProps) {
    super(makeHandlersSynchronous(props))
  }
}

/**
 * Lets users drag records with the keyboard. Handles every key, even if it is pressed right after
 * the drag has started.
 */
export class ImmediateKeyboardSensor extends KeyboardSensor {
  constructor(props: KeyboardSensorProps) {
    super(makeHandlersSynchronous(props))
    // The base class adds its key listener in a `setTimeout`. Queue the keys that are pressed
    // before that.
    const waiting: KeyboardEvent[] = []
    const queueKeyDown = (event: KeyboardEvent) => {
      event.preventDefault()
      event.stopImmediatePropagation()
      waiting.push(event)
    }
    window.addEventListener('keydown', queueKeyDown, true)
    setTimeout(() => {
      window.removeEventListener('keydown', queueKeyDown, true)
      for (const event of waiting) event.target?.dispatchEvent(new KeyboardEvent(event.type, event))
    })
  }
}

/**
 * Returns a drag sensor's props with handlers that render each step of a drag immediately, so that
 * the next event finds the records at their new positions.
 */
const makeHandlersSynchronous = <Props extends Pick<PointerSensorProps, 'onStart' | 'onMove'>>(
  props: Props,
): Props => ({
  ...props,
  onStart: (at) => flushSync(() => props.onStart(at)),
  onMove: (at) => flushSync(() => props.onMove(at)),
})
