/**
 * Copies a text that is still on its way. Some browsers copy only what a press has begun, so the
 * clipboard is asked at once, and waits for the words.
 */
export async function copyWhenThere(text: Promise<string>): Promise<void> {
  const copied = write(text)
  // That there is no text says more than that it couldn't be copied.
  copied.catch(() => {})
  await text
  await copied.catch(() => {
    throw new Error('This browser doesn’t allow copying here.')
  })
}

async function write(text: Promise<string>) {
  const words = text.then((known) => new Blob([known], { type: 'text/plain' }))
  // A clipboard that has refused doesn't wait for them.
  words.catch(() => {})
  await navigator.clipboard.write([new ClipboardItem({ 'text/plain': words })])
}
