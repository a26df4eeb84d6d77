/** What the pointer does on the canvas. */
export function CanvasTools() {
  return null
}
