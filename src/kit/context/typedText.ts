/** What a form says of its text whenever it is drawn. */
export interface TypedFacts {
  /** Something is typed that isn't saved. */
  isHeld: () => boolean
  /** It is being saved, and arrives without its panel too. */
  isSent?: () => boolean
  /** A way out waits for the answer to its save. */
  isAwaited?: () => boolean
  /** The panel keeps the words while their form is out of sight. */
  isKept?: boolean
  /** Asked in place of the panel's own question. */
  question?: string | undefined
  /** The section that it stands in. */
  place?: Place | null
  /** The form, which rests while a way out waits. */
  form?: () => Element | null
}

export interface Place {
  readonly current: HTMLElement | null
}

export type TypedText = ReturnType<typeof createTypedText>

export function createTypedText(first: TypedFacts = { isHeld: () => false }) {
  let facts = first
  let isGivenUp = false
  /** The user has gone on without the answer. */
  let isLetGo = false
  const isHeld = () => !isGivenUp && facts.isHeld()
  const isSent = () => facts.isSent?.() ?? false
  const isAwaited = () => !isLetGo && (facts.isAwaited?.() ?? false)
  return {
    tell(latest: TypedFacts) {
      facts = latest
      isGivenUp = false
    },
    /** Counts at once, until the next drawing tells anew what is typed. */
    giveUp() {
      isGivenUp = true
    },
    letGo(isSo: boolean) {
      isLetGo = isSo
    },
    isHeld,
    isSent,
    isAwaited,
    /** Without its form it would be lost. */
    needsForm: () => !facts.isKept && !isLetGo && isHeld() && !isSent(),
    /** The same should its save fail. */
    mayNeedForm: () => !facts.isKept && isAwaited(),
    question: () => facts.question,
    place: () => facts.place?.current ?? null,
    rest: (isResting: boolean) => void facts.form?.()?.toggleAttribute('inert', isResting),
  }
}
