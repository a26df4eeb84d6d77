import { controlsOf, trackInRecord } from './trackInRecord.ts'
import { ancestorsOf, nameOf } from './focus.ts'
import { isFocusFree } from './keepFocus.ts'

const QUIETLY = { preventScroll: true }

/** For what opens at the press of a control: the result brings the focus back there. */
export function wayBack(opener: Element | null): () => void {
  if (!(opener instanceof HTMLElement)) return () => {}
  const find = findAgain(opener)
  return () => {
    if (opener.isConnected) return opener.focus(QUIETLY)
    // Lists know better where to go on, and do so at once.
    requestAnimationFrame(() => isFocusFree() && find()?.focus(QUIETLY))
  }
}

/**
 * Gives a control, or once that has given way the one that is drawn in its place: in the row of the same
 * record, or of the same name.
 */
export function findAgain(control: HTMLElement): () => HTMLElement | undefined {
  const name = nameOf(control)
  const namesakesIn = (place: Element | null | undefined) =>
    controlsOf(place).filter((each) => nameOf(each) === name)
  const namesakes = namesakesIn(document.body)
  /** Where it stands among its namesakes in each: all cards of a list may say "Open". */
  const around = ancestorsOf(control).map((place) => ({
    place,
    at: namesakes.filter((each) => place.contains(each)).indexOf(control),
  }))
  const ofRecord = trackInRecord(control)
  return () => {
    if (control.isConnected) return control
    const left = around.find(({ place }) => place.isConnected)
    return ofRecord() ?? (left && namesakesIn(left.place)[left.at])
  }
}
