import { useEffect, useEffectEvent, useRef, type ComponentType } from 'react'
import { lazyComponent } from './lazyComponent.tsx'
import { alertCodeLoadErrorOrUpdate } from './codeLoadErrors.ts'

interface OpenableProps {
  /**
   * Whether the dialog is open. Only needed if the component stays mounted while the dialog is
   * closed.
   */
  isOpen?: boolean
  onClose: () => void
  /**
   * Called instead of `onClose` if the code can't be loaded. Set it for a component that replaces
   * the view from which it was opened, so that the user returns to that view.
   */
  onBack?: (() => void) | undefined
}

/**
 * For anything that only opens after a click, such as a dialog, a picker or a menu:
 * `lazyDialog(() => import('./ConfigureDialog.tsx'))`. If its code can't be loaded, the user sees
 * why, and the next click tries again.
 */
export const lazyDialog = <Props extends OpenableProps>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyComponent(
    load,
    () => null,
    (onRetry, failure, { isOpen = true, onClose, onBack = onClose }) => (
      <DialogLoadErrorAlert isOpen={isOpen} failure={failure} onRetry={onRetry} onLeave={onBack} />
    ),
  )

interface DialogLoadErrorProps {
  isOpen: boolean
  failure: unknown
  onRetry: () => void
  onLeave: () => void
}

function DialogLoadErrorAlert({ isOpen, failure, onRetry, onLeave }: DialogLoadErrorProps) {
  const isFirstAttempt = useRef(isOpen)
  const handleOpenChange = useEffectEvent(() => {
    if (!isOpen) return
    if (!isFirstAttempt.current) return onRetry()
    isFirstAttempt.current = false
    onLeave()
    alertCodeLoadErrorOrUpdate(failure)
  })
  useEffect(() => handleOpenChange(), [isOpen])
  return null
}
