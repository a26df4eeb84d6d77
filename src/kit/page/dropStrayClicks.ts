import { ancestorsOf, nameOf } from './focus.ts'

const CONTROLS = 'button, a, summary, label, input, select, textarea, [role^="menuitem"]'

interface Pressed {
  hit: Node | null
  control: HTMLElement | null
  name: string | undefined
  /** Elements of the same kind around the control, such as the other rows of its list. */
  neighbours: Element[]
}

/**
 * The second click of a double click is meant for the same control as the first. If that control
 * has been replaced, the click could delete the next record, leave the next level or answer a
 * question that the user hasn't read, so it is ignored.
 */
export function dropStrayClicks(): () => void {
  const controller = new AbortController()
  const early = { capture: true, signal: controller.signal }
  let pressed: Pressed | null = null
  let isFinger = false
  let last: MouseEvent | null = null
  let isSecondTap = false

  const note = (event: MouseEvent) => {
    isSecondTap = isFinger && last !== null && isRightAfter(last, event)
    last = event
    const isFirst = event.detail < 2 && !isSecondTap
    // After a click that has missed its button, the next one counts as the first.
    const hasMissed = pressed?.control === null && pressed.hit?.isConnected
    if (isFirst || hasMissed) pressed = lookAt(event)
  }
  const check = (event: MouseEvent) => {
    const control = controlOf(event)
    const isSecond = event.detail > 1 || (event.detail === 1 && isSecondTap)
    if (!isSecond || !control || !pressed || isStill(pressed, control)) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  window.addEventListener(
    'pointerdown',
    ({ pointerType }) => {
      isFinger = pointerType === 'touch'
    },
    early,
  )
  window.addEventListener('mousedown', note, early)
  window.addEventListener('click', check, early)
  return () => controller.abort()
}

/** Detects a double tap, because iPhones report every tap as a single one. */
export const isRightAfter = (last: MouseEvent, { timeStamp, clientX, clientY }: MouseEvent) =>
  timeStamp - last.timeStamp < 400 &&
  Math.hypot(clientX - last.clientX, clientY - last.clientY) < 20

function controlOf({ target }: Event): HTMLElement | null {
  const control = target instanceof Element ? target.closest<HTMLElement>(CONTROLS) : null
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control
}

function lookAt(event: MouseEvent): Pressed {
  const control = controlOf(event)
  return {
    hit: event.target instanceof Node ? event.target : null,
    control,
    name: control ? nameOf(control) : undefined,
    neighbours: control ? [control, ...ancestorsOf(control)].flatMap(likesOf) : [],
  }
}

/**
 * In a list with indexes as keys, the button of a removed record now belongs to the next one, and
 * the last row is missing.
 */
const isStill = ({ control, name, neighbours }: Pressed, hit: HTMLElement) =>
  hit === control && nameOf(hit) === name && neighbours.every((each) => each.isConnected)

const likesOf = ({ tagName, className, parentElement }: Element) =>
  Array.from(parentElement?.children ?? []).filter(
    (each) => each.tagName === tagName && each.className === className,
  )
