/*
 * Looks up a module by name and renders its card or row inside a context that tells the components
 * below which module they belong to. An error while rendering the content is caught here, so the
 * other modules stay usable.
 */
import { memo } from 'react'
import { Button, ErrorBoundary } from '../../../kit/ui/index.ts'
import { ModuleContext } from './useModule.ts'
import { getDashboardModule } from './registry.tsx'

interface DashboardModuleProps {
  name: string
  variant: 'Row' | 'Card'
}

/** Renders a module of the dashboard as a card, or as a row of the compact list. */
export const DashboardModule = memo(function DashboardModule({
  name,
  variant,
}: DashboardModuleProps) {
  const module = getDashboardModule(name)
  const ModuleContent = module[variant]
  // The fallback needs the element that fits its parent: a list item in the compact list, a
  // section among the cards.
  const Frame = variant === 'Row' ? 'li' : 'section'
  return (
    <ModuleContext value={module}>
      <ErrorBoundary
        renderFallback={(retry) => (
          <Frame className="qv-module-broken">
            <p>{module.title} could not be loaded.</p>
            <Button size="small" tone="quiet" onClick={retry}>
              Try again
            </Button>
          </Frame>
        )}
      >
        <ModuleContent />
      </ErrorBoundary>
    </ModuleContext>
  )
})
