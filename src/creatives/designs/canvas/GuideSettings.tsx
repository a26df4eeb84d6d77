/** Rulers and guides of the page, among the controls of the canvas. */
export function GuideSettings() {
  return null
}
