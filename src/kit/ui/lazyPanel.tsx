import type { ComponentType } from 'react'
import {
  PanelLoadingPlaceholder,
  PanelLoadError,
  type PanelExitProps,
} from './header/PanelPlaceholder.tsx'
import { lazyComponent } from './lazyComponent.tsx'

/**
 * Loads the code of a panel that has its own header when the panel is first displayed:
 * `lazyPanel(() => import('./WorkbenchPanel.tsx'))`. If `onBack` is set, the user can go back while
 * the panel is loading.
 */
export const lazyPanel = <Props extends PanelExitProps>(
  load: () => Promise<{ default: ComponentType<Props> }>,
) =>
  lazyComponent(
    load,
    // On the first attempt, render nothing while the panel is loading, unless the user can go back
    // (`onBack`). The panel soon appears and gets the focus.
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
