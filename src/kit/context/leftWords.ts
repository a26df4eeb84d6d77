import { guardPage } from './guardPage.ts'
import { createTypedText, type TypedText } from './typedText.ts'
import type { TypedTexts } from './typedTexts.ts'

/** Puts words back into a form; false while others stand where they belong. */
type TakeUp = (words: object) => boolean

interface Waiting {
  words: object
  text: TypedText
  stopHolding: () => void
}

/** All parts of a panel add to the same. */
const ofPanels = new WeakMap<TypedTexts['addWaiting'], LeftWords>()

/** Those of the panel around, wherever in it. */
export function leftWordsIn(typed: TypedTexts | null): LeftWords | undefined {
  if (!typed) return undefined
  const known = ofPanels.get(typed.addWaiting) ?? createLeftWords(typed.addWaiting)
  ofPanels.set(typed.addWaiting, known)
  return known
}

type LeftWords = ReturnType<typeof createLeftWords>

/**
 * What forms have left behind, each by what it is about. It waits for the next form about the same,
 * and until then it is typed text like any other, which `hold` adds to the panel's.
 */
function createLeftWords(hold: (text: TypedText) => () => void) {
  const waiting = new Map<string, Waiting[]>()
  const forms = new Map<string, TakeUp>()

  /** The oldest that the user hasn't given up. */
  function take(about: string): object | undefined {
    const found = waiting.get(about)?.shift()
    if (!found) return undefined
    const isHeld = found.text.isHeld()
    found.stopHolding()
    return isHeld ? found.words : take(about)
  }

  return {
    has: (about: string): boolean => waiting.get(about)?.some(({ text }) => text.isHeld()) ?? false,

    /**
     * The form has gone; what waits there already is younger. Of new records each waits for a form of
     * its own. What comes from the only form of its panel outlives that.
     */
    leave(about: string, words: object, { isNew, isOnly }: { isNew: boolean; isOnly: boolean }) {
      if (forms.get(about)?.(words)) return
      const all = isNew ? words : { ...words, ...take(about) }
      const text = createTypedText({ isHeld: () => true })
      const stops = [guardPage(text.isHeld)]
      if (!isOnly) stops.push(hold(text))
      const stopHolding = () => stops.forEach((stop) => stop())
      waiting.set(about, [...(waiting.get(about) ?? []), { words: all, text, stopHolding }])
    },

    /** It is given up after its form has gone. */
    drop: (about: string) => void take(about),

    /** A form is there: it gets what waits, and what comes until the returned function runs. */
    enter(about: string, takeUp: TakeUp): () => void {
      forms.set(about, takeUp)
      const words = take(about)
      if (words) takeUp(words)
      return () => {
        if (forms.get(about) === takeUp) forms.delete(about)
      }
    },
  }
}
