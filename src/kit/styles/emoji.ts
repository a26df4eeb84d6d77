/** Loads a font for the displayed emoji on the few devices that have none. */
export async function loadMissingEmojiFont(): Promise<void> {
  if (canRenderColorEmoji()) return
  const { addEmojiFont } = await import('./emojiFont.ts')
  addEmojiFont()
}

/**
 * Returns whether an emoji has colors. Without a suitable font, the browser draws a black symbol.
 */
function canRenderColorEmoji(): boolean {
  const size = 16
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) return true
  context.font = `${size}px sans-serif`
  context.textBaseline = 'top'
  context.fillText('😀', 0, 0)
  const { data } = context.getImageData(0, 0, size, size)
  return data.some((red, index) => index % 4 === 0 && red !== data[index + 2])
}
