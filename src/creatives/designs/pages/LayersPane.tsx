/** The objects of the page, from front to back. */
export function LayersPane() {
  return null
}
