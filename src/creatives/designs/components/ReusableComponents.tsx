/** Objects that are kept for other designs, below all controls. */
export function ReusableComponents() {
  return null
}
