import { createTypedTexts, type TypedTexts } from './typedTexts.ts'

/** What is typed in one part of a panel. All of it is the panel's as well. */
export function createTypedPart(panel: TypedTexts): TypedTexts {
  const part = createTypedTexts(panel.isOpen, {
    question: panel.question,
    pendingLeave: panel.pendingLeave,
  })
  return {
    ...part,
    saveEnded: panel.saveEnded,
    isInView: (text) => part.isInView(text) && panel.isInView(text),
    add(text) {
      const removals = [part.add(text), panel.add(text)]
      return () => removals.forEach((remove) => remove())
    },
  }
}
