import { controlsOf, recordPlace } from '../lists/recordPlace.ts'
import { ancestorsOf } from './focus.ts'
import { isFocusFree } from './keepFocus.ts'

const QUIETLY = { preventScroll: true }

/**
 * For what opens at the press of a control: the result brings the focus back there. Where that control
 * had given way, it is the one that is drawn in its place: in the row of the same record, or of the same
 * name.
 */
export function wayBack(opener: Element | null): () => void {
  if (!(opener instanceof HTMLElement)) return () => {}
  const around = ancestorsOf(opener)
  const name = nameOf(opener)
  const ofRecord = recordPlace(opener)
  return () => {
    if (opener.isConnected) return opener.focus(QUIETLY)
    // Lists know better where to go on, and do so at once.
    requestAnimationFrame(() => {
      if (!isFocusFree()) return
      const place = around.find((each) => each.isConnected)
      const [namesake, ...others] = controlsOf(place).filter((each) => nameOf(each) === name)
      const control = ofRecord() ?? (others.length === 0 ? namesake : undefined)
      control?.focus(QUIETLY)
    })
  }
}

const nameOf = (control: HTMLElement) => control.ariaLabel ?? control.textContent
