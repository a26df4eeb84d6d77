import { ancestorsOf, nameOf } from './focus.ts'

const CONTROLS = 'button, a, summary, label, input, select, textarea, [role^="menuitem"]'

interface Pressed {
  hit: Node | null
  control: HTMLElement | null
  name: string | undefined
  /** The other rows of its list, buttons of its bar, and so on outwards. */
  neighbours: Element[]
}

/**
 * A double click is meant for what its first half has hit. Where that has given way, the second half
 * would remove the next record, leave the next level, or answer a question that nobody has read: it
 * does nothing.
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
    // Whoever has just missed a button presses it only now.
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

/** iPhones count no taps: each is a first one. */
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

/** A list that is drawn by place gives a removed record's button to the next one, and loses its last row. */
const isStill = ({ control, name, neighbours }: Pressed, hit: HTMLElement) =>
  hit === control && nameOf(hit) === name && neighbours.every((each) => each.isConnected)

const likesOf = ({ tagName, className, parentElement }: Element) =>
  Array.from(parentElement?.children ?? []).filter(
    (each) => each.tagName === tagName && each.className === className,
  )
