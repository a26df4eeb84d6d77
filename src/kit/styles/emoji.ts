/** Loads an emoji font on the few devices that can't display emoji in color. */
export async function loadMissingEmojiFont(): Promise<void> {
  if (canRenderColorEmoji()) return
  const { addEmojiFont } = await import('./emojiFont.ts')
  addEmojiFont()
}

/**
 * Returns whether the browser can draw emoji in color. Without a suitable font, it draws them as
 * black symbols.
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
