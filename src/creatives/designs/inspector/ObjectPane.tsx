/** The values of the selected object. */
export function ObjectPane() {
  return null
}
