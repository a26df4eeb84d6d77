import type { ComponentType } from 'react'
import { PanelAwaited, PanelMissing } from './header/PanelStandIn.tsx'
import { lazyPiece } from './lazyPiece.tsx'

/**
 * A panel with a header of its own, which may also open by itself:
 * `lazyPanel(() => import('./WorkbenchPanel.tsx'))`.
 */
export const lazyPanel = <Props extends { onClose: () => void }>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyPiece(
    load,
    // At first it comes in a moment, and takes the focus then.
    ({ onClose }, isAskedAgain) => isAskedAgain && <PanelAwaited onClose={onClose} />,
    (onRetry, failure, { onClose }) => <PanelMissing {...{ failure, onRetry, onClose }} />,
  )
