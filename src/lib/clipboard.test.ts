import { expect, test, vi } from 'vitest'
import { copyTextWhenLoaded } from './clipboard.ts'

test('if a text to be copied can’t be loaded, copying it fails with the loading error, even if the clipboard has failed first', async () => {
  vi.stubGlobal(
    'ClipboardItem',
    class {
      constructor(readonly texts: Record<string, Promise<Blob>>) {}
    },
  )
  vi.stubGlobal('navigator', { clipboard: { write: () => Promise.reject(new Error('Refused.')) } })
  const text = new Promise<string>((_, fail) => setTimeout(() => fail(new Error('Not now.'))))
  await expect(copyTextWhenLoaded(text)).rejects.toThrow('Not now.')
  vi.unstubAllGlobals()
})
