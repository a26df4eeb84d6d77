import type { ReactNode } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { setDesignArchived, type Archivable } from './archive.ts'

interface Offer {
  words: string
  /** The design is in the library again. */
  onRestored: () => unknown
  /** Why it hasn't worked; the way stays open. */
  refusal?: ReactNode
}

/** A draft of an archived design can't be saved: says so until somebody has brought that back. */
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
