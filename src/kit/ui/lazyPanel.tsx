import type { ComponentType } from 'react'
import {
  PanelLoadingPlaceholder,
  PanelLoadError,
  type PanelExitProps,
} from './header/PanelPlaceholder.tsx'
import { lazyComponent } from './lazyComponent.tsx'

/**
 * A panel with its own header, which may also open automatically:
 * `lazyPanel(() => import('./WorkbenchPanel.tsx'))`. If it has an `onBack`, the user can go back
 * while it is loading.
 */
export const lazyPanel = <Props extends PanelExitProps>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyComponent(
    load,
    // The first time, there is no placeholder: the panel soon appears and gets the focus.
    (props, isRetry) =>
      (isRetry || props.onBack) && <PanelLoadingPlaceholder {...getPanelExitProps(props)} />,
    (onRetry, failure, props) => (
      <PanelLoadError failure={failure} onRetry={onRetry} {...getPanelExitProps(props)} />
    ),
  )

const getPanelExitProps = ({ onClose, onBack, backLabel }: PanelExitProps) => ({
  onClose,
  onBack,
  backLabel,
})
