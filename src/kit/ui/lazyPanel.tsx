import type { ComponentType } from 'react'
import { PanelMissing } from './header/PanelStandIn.tsx'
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
    () => null,
    (onRetry, failure, { onClose }) => <PanelMissing {...{ failure, onRetry, onClose }} />,
  )
