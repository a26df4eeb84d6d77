import { Button, ErrorBoundary, lazyComponent, Skeleton } from '../../kit/ui/index.ts'
import { MenuFrame } from './MenuFrame.tsx'

const MenuContent = lazyComponent(
  () => import('./MenuContent.tsx'),
  () => <Skeleton />,
  (retry) => (
    <div role="alert" className="qv-menu-note">
      <p>The menu could not be loaded.</p>
      <Button size="small" onClick={retry}>
        Try again
      </Button>
    </div>
  ),
)

/**
 * Renders only the frames of both menus, because they are closed at first. `MenuContent` is loaded
 * later.
 */
export const Menus = () => (
  <>
    <ErrorBoundary name="The list of conversations">
      <MenuFrame
        menu="conversations"
        id="qv-left-menu"
        label="Conversations"
        toggleId="qv-left-toggle"
      >
        <MenuContent menu="conversations" />
      </MenuFrame>
    </ErrorBoundary>
    <ErrorBoundary name="The tools menu">
      <MenuFrame menu="tools" id="qv-slide-menu" label="Tools" toggleId="qv-right-toggle">
        <MenuContent menu="tools" />
      </MenuFrame>
    </ErrorBoundary>
  </>
)
