import { controlsOf, recordPlace } from '../lists/recordPlace.ts'
import { ancestorsOf, nameOf } from './focus.ts'
import { isFocusFree } from './keepFocus.ts'

const QUIETLY = { preventScroll: true }

/**
 * For what opens at the press of a control: the result brings the focus back there. Where that control
 * had given way, it is the one that is drawn in its place: in the row of the same record, or of the same
 * name.
 */
export function wayBack(opener: Element | null): () => void {
  if (!(opener instanceof HTMLElement)) return () => {}
  const name = nameOf(opener)
  const namesakesIn = (place: Element | null | undefined) =>
    controlsOf(place).filter((each) => nameOf(each) === name)
  const namesakes = namesakesIn(document.body)
  /** Where it stands among its namesakes in each: all cards of a list may say "Open". */
  const around = ancestorsOf(opener).map((place) => ({
    place,
    at: namesakes.filter((each) => place.contains(each)).indexOf(opener),
  }))
  const ofRecord = recordPlace(opener)
  return () => {
    if (opener.isConnected) return opener.focus(QUIETLY)
    // Lists know better where to go on, and do so at once.
    requestAnimationFrame(() => {
      if (!isFocusFree()) return
      const left = around.find(({ place }) => place.isConnected)
      const control = ofRecord() ?? (left && namesakesIn(left.place)[left.at])
      control?.focus(QUIETLY)
    })
  }
}
