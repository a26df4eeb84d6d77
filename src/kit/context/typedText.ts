/** What a form says of its text whenever it is drawn. */
export interface TypedFacts {
  /** Something is typed that isn't saved. */
  isHeld: () => boolean
  /** It is being saved, and arrives without its panel too. */
  isSent?: () => boolean
  /** A way out waits for the answer to its save. */
  isAwaited?: () => boolean
  /** Keeps the words while their form is out of sight: they are lost with it alone. */
  keeper?: object | undefined
  /** It is such a keeper's own. */
  keeps?: object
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
    keeps: () => facts.keeps,
    /** Whether it would be lost with its form, and with these keepers. */
    needsForm: (keepers: readonly unknown[] = []) =>
      isHeld() && !isSent() && (!facts.keeper || keepers.includes(facts.keeper)),
    /** It would be lost with its form should its save fail. */
    mayNeedForm: () => !facts.keeper && isAwaited(),
    question: () => facts.question,
    place: () => facts.place?.current ?? null,
    rest: (isResting: boolean) => void facts.form?.()?.toggleAttribute('inert', isResting),
  }
}
