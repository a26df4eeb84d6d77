/** Where the selected objects lie. */
export function ArrangePane() {
  return null
}
