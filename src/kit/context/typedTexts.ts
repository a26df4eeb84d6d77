import { confirmAction } from '../ui/layers/ask.ts'

/** What a form or a guard says of its text whenever it is drawn. */
export interface TypedFacts {
  /** Something is typed that isn't saved. */
  isHeld: () => boolean
  /** It is being saved, and arrives without its panel too. */
  isSent?: () => boolean
  /** Asked in place of the panel's own question. */
  question?: string | undefined
  /** The section that it stands in. */
  place?: Place | null
}

export interface Place {
  readonly current: HTMLElement | null
}

export type TypedText = ReturnType<typeof createTypedText>
export type TypedTexts = ReturnType<typeof createTypedTexts>

export function createTypedText() {
  let facts: TypedFacts = { isHeld: () => false }
  let isGivenUp = false
  return {
    tell(latest: TypedFacts) {
      facts = latest
      isGivenUp = false
    },
    /** Counts at once, until the next drawing tells anew what is typed. */
    giveUp() {
      isGivenUp = true
    },
    isHeld: () => !isGivenUp && facts.isHeld(),
    isSent: () => facts.isSent?.() ?? false,
    question: () => facts.question,
    place: () => facts.place?.current ?? null,
  }
}

/**
 * All that is typed in one panel, in however many forms. `whenSent` hears of saves that end after the
 * panel has closed, and tells whether it shows once more.
 */
export function createTypedTexts(
  isOpen: () => boolean,
  whenSent: (hasWorked: boolean) => boolean = () => false,
) {
  const texts = new Set<TypedText>()
  const held = () => (isOpen() ? [...texts].filter((text) => text.isHeld() && !text.isSent()) : [])
  return {
    isOpen,
    add(text: TypedText) {
      texts.add(text)
      return (): void => void texts.delete(text)
    },
    /** The user still sees where it was typed. */
    isInView: (text: TypedText) => isOpen() && texts.has(text),
    /** Something is being saved. */
    areSent: () => [...texts].some((text) => text.isHeld() && text.isSent()),
    /** Its save has ended. True when the panel comes back, since it was closed and the save failed. */
    settle: (text: TypedText, hasWorked: boolean) =>
      !isOpen() && texts.has(text) && whenSent(hasWorked),
    /** Closing the panel now would lose something. */
    areHeld: () => held().length > 0,
    /** The section of the first thing that it would lose. */
    firstPlace: () => held()[0]?.place() ?? null,
    /** Asks the user, once for all that is typed: the latest question that stands for itself. */
    mayLeave(usual = 'Discard unsaved changes?'): boolean {
      const now = held()
      const own = now.map((text) => text.question()).findLast(Boolean)
      return now.length === 0 || confirmAction(own ?? usual)
    },
    /** Nobody asks about it again on the way that was just allowed. */
    giveUp() {
      for (const text of held()) text.giveUp()
    },
  }
}
