import type { ReactNode } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { setDesignArchived, type Archivable } from './archive.ts'

interface RestoreOffer {
  message: string
  /** Called when the design was restored from the archive. */
  onRestored: () => unknown
  /** Why the last attempt to restore the design failed. The user can try again. */
  errorMessage?: ReactNode
}

/**
 * Shows a toast that offers to restore an archived design, because changes to an archived design
 * can't be saved. The toast stays until the user dismisses it.
 */
export function offerToRestoreDesign(
  studio: StudioCore,
  design: Archivable,
  offer: RestoreOffer,
): void {
  const toast: StudioCore['toast'] = (message, tone, ms) =>
    tone === 'error'
      ? offerToRestoreDesign(studio, design, { ...offer, errorMessage: message })
      : studio.toast(message, tone, ms)
  const restoreArchivedDesign = async () => {
    if (await setDesignArchived({ ...studio, toast }, design, false)) await offer.onRestored()
  }
  studio.toast(
    <>
      {offer.errorMessage} {offer.message}{' '}
      <Button size="small" onClick={() => void restoreArchivedDesign()}>
        Restore to library
      </Button>
    </>,
    'info',
    Infinity,
  )
}
