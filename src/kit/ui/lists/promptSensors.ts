import {
  KeyboardSensor,
  PointerSensor,
  type KeyboardSensorProps,
  type PointerSensorProps,
} from '@dnd-kit/core'
import { flushSync } from 'react-dom'

/** A hand that lets go at once drops the record where it is, also while the page is busy. */
export class PromptPointer extends PointerSensor {
  constructor(props: PointerSensorProps) {
    super(atOnce(props))
  }
}

/** It loses no key, however soon one follows the other. */
export class PromptKeyboard extends KeyboardSensor {
  constructor(props: KeyboardSensorProps) {
    super(atOnce(props))
    // It begins to listen after a timer that it has just set: until then the keys wait.
    const waiting: KeyboardEvent[] = []
    const hold = (event: KeyboardEvent) => {
      event.preventDefault()
      event.stopImmediatePropagation()
      waiting.push(event)
    }
    window.addEventListener('keydown', hold, true)
    setTimeout(() => {
      window.removeEventListener('keydown', hold, true)
      for (const event of waiting) event.target?.dispatchEvent(new KeyboardEvent(event.type, event))
    })
  }
}

/** Each step is drawn, and its place found, before the next event. */
const atOnce = <Props extends Pick<PointerSensorProps, 'onStart' | 'onMove'>>(
  props: Props,
): Props => ({
  ...props,
  onStart: (at) => flushSync(() => props.onStart(at)),
  onMove: (at) => flushSync(() => props.onMove(at)),
})
