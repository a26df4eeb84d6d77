import type { ComponentType } from 'react'
import { PanelAwaited, PanelMissing, type PanelWaysOut } from './header/PanelStandIn.tsx'
import { lazyPiece } from './lazyPiece.tsx'

/**
 * A panel with its own header, which may also open automatically:
 * `lazyPanel(() => import('./WorkbenchPanel.tsx'))`. If it has an `onBack`, the user can go back
 * while it is loading.
 */
export const lazyPanel = <Props extends PanelWaysOut>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyPiece(
    load,
    // The first time, there is no placeholder: the panel soon appears and gets the focus.
    (props, isAskedAgain) => (isAskedAgain || props.onBack) && <PanelAwaited {...waysOf(props)} />,
    (onRetry, failure, props) => <PanelMissing {...{ failure, onRetry }} {...waysOf(props)} />,
  )

const waysOf = ({ onClose, onBack, backLabel }: PanelWaysOut) => ({ onClose, onBack, backLabel })
