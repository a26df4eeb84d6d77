/** What a form says of its text whenever it is drawn. */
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

export function createTypedText(first: TypedFacts = { isHeld: () => false }) {
  let facts = first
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
