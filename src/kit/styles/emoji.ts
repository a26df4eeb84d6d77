/** Nearly every device draws emoji by itself; the others get a font for those that show. */
export async function bringMissingEmoji(): Promise<void> {
  if (drawsEmoji()) return
  const { addEmojiFont } = await import('./emojiFont.ts')
  addEmojiFont()
}

/** An emoji is the one text that comes out in other colours than black. */
function drawsEmoji(): boolean {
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
