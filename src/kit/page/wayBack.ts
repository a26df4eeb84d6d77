import { controlsOf, trackInRecord } from './trackInRecord.ts'
import { ancestorsOf, nameOf } from './focus.ts'
import { isFocusFree } from './keepFocus.ts'

const QUIETLY = { preventScroll: true }

/**
 * For something that a control opens. Returns a function that restores the focus to the control.
 */
export function wayBack(opener: Element | null): () => void {
  if (!(opener instanceof HTMLElement)) return () => {}
  const find = findAgain(opener)
  return () => {
    if (opener.isConnected) return opener.focus(QUIETLY)
    // Lists choose a better element, and focus it immediately.
    requestAnimationFrame(() => isFocusFree() && find()?.focus(QUIETLY))
  }
}

/**
 * Returns a function that finds a control, even if it was replaced: in the row of the same record,
 * or by its name.
 */
export function findAgain(control: HTMLElement): () => HTMLElement | undefined {
  const name = nameOf(control)
  const namesakesIn = (place: Element | null | undefined) =>
    controlsOf(place).filter((each) => nameOf(each) === name)
  const namesakes = namesakesIn(document.body)
  /**
   * The position among the controls with the same name, in each ancestor, because all cards in a
   * list may have a button "Open".
   */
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
