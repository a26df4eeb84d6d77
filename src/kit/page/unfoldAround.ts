/** Expands all collapsed sections around an element. */
export function unfoldAround(part: Element | null) {
  const fold = part?.parentElement?.closest('details')
  if (!fold) return
  fold.open = true
  unfoldAround(fold)
}
