/** Expands all collapsed sections around an element. */
export function expandAncestorDetails(part: Element | null) {
  const details = part?.parentElement?.closest('details')
  if (!details) return
  details.open = true
  expandAncestorDetails(details)
}
