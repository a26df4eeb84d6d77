import { confirmAction } from '../ui/layers/ask.ts'
import type { TypedText } from './typedText.ts'

export type TypedTexts = ReturnType<typeof createTypedTexts>

/**
 * All that is typed in one panel, in however many forms. `whenSent` hears of saves that end after the
 * panel has closed, and tells whether it shows once more.
 */
export function createTypedTexts(
  isOpen: () => boolean,
  whenSent: (hasWorked: boolean) => boolean = () => false,
) {
  const texts = new Set<TypedText>()
  /** What waits for the next form about the same: only the panel's end would lose it. */
  const waiting = new Set<TypedText>()
  const held = (all: Iterable<TypedText>) =>
    isOpen() ? [...all].filter((text) => text.isHeld() && !text.isSent()) : []
  const heldNow = () => held([...waiting, ...texts])
  const giveUp = (all: readonly TypedText[]) => all.forEach((text) => text.giveUp())
  /** Something is being saved. */
  const areSent = () => [...texts].some((text) => text.isHeld() && text.isSent())

  return {
    isOpen,
    add: (text: TypedText) => addTo(texts, text),
    /** For what a form has left behind: see `leftWords`. */
    addWaiting: (text: TypedText) => addTo(waiting, text),
    /** The user still sees where it was typed. */
    isInView: (text: TypedText) => isOpen() && texts.has(text),
    areSent,
    /** Its save has ended. True when the panel comes back, since it was closed and the save failed. */
    settle: (text: TypedText, hasWorked: boolean) =>
      !isOpen() && texts.has(text) && !(hasWorked && areSent()) && whenSent(hasWorked),
    /** Closing the panel now would lose something. */
    areHeld: () => heldNow().length > 0,
    /** The section of the first thing that it would lose. */
    firstPlace: () => heldNow()[0]?.place() ?? null,
    /** Asks before the panel closes. What the user would lose is there until `giveUp`. */
    mayClose: (question?: string): boolean => mayLose(heldNow(), question),
    giveUp: () => giveUp(heldNow()),
    /** Asks before the forms give way to something else in the panel. A "yes" counts at once. */
    mayLeave(question?: string): boolean {
      const lost = held(texts)
      if (!mayLose(lost, question)) return false
      giveUp(lost)
      return true
    },
  }
}

/** Asks once for all that is typed: the latest question that stands for itself. */
function mayLose(lost: readonly TypedText[], usual = 'Discard unsaved changes?'): boolean {
  const own = lost.map((text) => text.question()).findLast(Boolean)
  return lost.length === 0 || confirmAction(own ?? usual)
}

function addTo(texts: Set<TypedText>, text: TypedText) {
  texts.add(text)
  return (): void => void texts.delete(text)
}
