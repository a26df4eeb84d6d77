import { controlsOf } from '../lists/recordPlace.ts'
import { ancestorsOf } from './focus.ts'
import { isFocusFree } from './keepFocus.ts'

const QUIETLY = { preventScroll: true }

/**
 * For what opens at the press of a control: the result brings the focus back there. Where that control
 * had given way, it is the one of the same name that is drawn in its place.
 */
export function wayBack(opener: Element | null): () => void {
  if (!(opener instanceof HTMLElement)) return () => {}
  const around = ancestorsOf(opener)
  const name = nameOf(opener)
  return () => {
    if (opener.isConnected) return opener.focus(QUIETLY)
    // Lists know better where to go on, and do so at once.
    requestAnimationFrame(() => {
      const place = around.find((each) => each.isConnected)
      const [control, ...others] = controlsOf(place).filter((each) => nameOf(each) === name)
      if (isFocusFree() && others.length === 0) control?.focus(QUIETLY)
    })
  }
}

const nameOf = (control: HTMLElement) => control.ariaLabel ?? control.textContent
