import { memo } from 'react'
import { Button, ErrorBoundary } from '../../../kit/ui/index.ts'
import { ModuleContext } from './frames.tsx'
import { moduleOf } from './registry.tsx'

interface DashboardModuleProps {
  name: string
  form: 'Row' | 'Card'
}

/** Renders a module as a row of the short list or as a card. */
export const DashboardModule = memo(function DashboardModule({ name, form }: DashboardModuleProps) {
  const module = moduleOf(name)
  const Form = module[form]
  const Frame = form === 'Row' ? 'li' : 'section'
  return (
    <ModuleContext value={module}>
      <ErrorBoundary
        broken={(retry) => (
          <Frame className="qv-module-broken">
            <p>{module.title} could not be shown.</p>
            <Button size="small" tone="quiet" onClick={retry}>
              Try again
            </Button>
          </Frame>
        )}
      >
        <Form />
      </ErrorBoundary>
    </ModuleContext>
  )
})
