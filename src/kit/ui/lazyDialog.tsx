import { useEffect, useEffectEvent, useRef, type ComponentType } from 'react'
import { lazyPiece } from './lazyPiece.tsx'
import { tellOfMissingCode } from './replacedFile.ts'

interface Opened {
  /** For a component that is mounted before it is opened. */
  isOpen?: boolean
  onClose: () => void
  /** For a component that replaces the one that has opened it. */
  onBack?: (() => void) | undefined
}

/**
 * For anything that only opens after a click, such as a dialog, a picker or a menu:
 * `lazyDialog(() => import('./ConfigureDialog.tsx'))`. If its code can't be loaded, the user sees
 * why, and the next click tries again.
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
