import type { ComponentType } from 'react'
import { PanelAwaited, PanelMissing, type PanelWaysOut } from './header/PanelStandIn.tsx'
import { lazyPiece } from './lazyPiece.tsx'

/**
 * A panel with a header of its own, which may also open by itself:
 * `lazyPanel(() => import('./WorkbenchPanel.tsx'))`. One with an `onBack` leads back there from the start.
 */
export const lazyPanel = <Props extends PanelWaysOut>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyPiece(
    load,
    // At first it comes in a moment, and takes the focus then.
    (props, isAskedAgain) => (isAskedAgain || props.onBack) && <PanelAwaited {...waysOf(props)} />,
    (onRetry, failure, props) => <PanelMissing {...{ failure, onRetry }} {...waysOf(props)} />,
  )

const waysOf = ({ onClose, onBack, backLabel }: PanelWaysOut) => ({ onClose, onBack, backLabel })
