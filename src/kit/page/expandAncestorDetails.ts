/** Expands all collapsed sections around an element. */
export function expandAncestorDetails(element: Element | null) {
  const details = element?.parentElement?.closest('details')
  if (!details) return
  details.open = true
  expandAncestorDetails(details)
}
