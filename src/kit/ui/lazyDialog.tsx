import { useEffect, useEffectEvent, useRef, type ComponentType } from 'react'
import { lazyPiece } from './lazyPiece.tsx'
import { tellOfMissingCode } from './replacedFile.ts'

interface Opened {
  /** For one that is there before anybody opens it. */
  isOpen?: boolean
  onClose: () => void
  /** For one that takes the place of what opened it. */
  onBack?: (() => void) | undefined
}

/**
 * What only a press opens, such as a dialog, a picker or a menu:
 * `lazyDialog(() => import('./ConfigureDialog.tsx'))`. If its code doesn't come, the user reads why,
 * and the next press asks for it again.
 */
export const lazyDialog = <Props extends Opened>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyPiece(
    load,
    () => null,
    (onRetry, failure, { isOpen = true, onClose, onBack = onClose }) => (
      <NothingCame {...{ isOpen, failure, onRetry }} onLeave={onBack} />
    ),
  )

interface NothingCameProps {
  isOpen: boolean
  failure: unknown
  onRetry: () => void
  onLeave: () => void
}

function NothingCame({ isOpen, failure, onRetry, onLeave }: NothingCameProps) {
  const isAwaited = useRef(isOpen)
  const answer = useEffectEvent(() => {
    if (!isOpen) return
    if (!isAwaited.current) return onRetry()
    isAwaited.current = false
    onLeave()
    tellOfMissingCode(failure)
  })
  useEffect(() => answer(), [isOpen])
  return null
}
