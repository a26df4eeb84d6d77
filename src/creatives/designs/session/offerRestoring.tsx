import type { ReactNode } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { setDesignArchived, type Archivable } from './archive.ts'

interface Offer {
  words: string
  /** Called when the design is back in the library. */
  onRestored: () => unknown
  /** Why the last attempt failed. The user can try again. */
  refusal?: ReactNode
}

/**
 * The draft of an archived design can't be saved. This toast stays until it is dismissed, and lets
 * the user restore the design.
 */
export function offerRestoring(studio: StudioCore, design: Archivable, offer: Offer): void {
  const toast: StudioCore['toast'] = (words, tone, ms) =>
    tone === 'error'
      ? offerRestoring(studio, design, { ...offer, refusal: words })
      : studio.toast(words, tone, ms)
  const restore = async () => {
    if (await setDesignArchived({ ...studio, toast }, design, false)) await offer.onRestored()
  }
  studio.toast(
    <>
      {offer.refusal} {offer.words}{' '}
      <Button size="small" onClick={() => void restore()}>
        Restore to library
      </Button>
    </>,
    'info',
    Infinity,
  )
}
