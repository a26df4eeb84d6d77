import { Component, memo, type ErrorInfo, type ReactNode } from 'react'
import { Button } from '../../../kit/ui/index.ts'
import { firstLines, reportClientError } from '../../../lib/clientErrors.ts'
import { ModuleContext } from './frames.tsx'
import { moduleOf } from './registry.tsx'

interface DashboardModuleProps {
  name: string
  form: 'Row' | 'Card'
}

/** One module, as a line of the short list or as a card. */
export const DashboardModule = memo(function DashboardModule({ name, form }: DashboardModuleProps) {
  const module = moduleOf(name)
  const Form = module[form]
  const Frame = form === 'Row' ? 'li' : 'section'
  return (
    <ModuleContext value={module}>
      <ModuleBoundary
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
      </ModuleBoundary>
    </ModuleContext>
  )
})

interface ModuleBoundaryProps {
  broken: (retry: () => void) => ReactNode
  children: ReactNode
}

/** A module that breaks leaves the others standing. */
class ModuleBoundary extends Component<ModuleBoundaryProps, { isBroken: boolean }> {
  override state = { isBroken: false }

  static getDerivedStateFromError() {
    return { isBroken: true }
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    reportClientError('react_error_boundary', error, {
      componentStack: firstLines(componentStack, 10),
    })
  }

  override render() {
    const { broken, children } = this.props
    return this.state.isBroken ? broken(() => this.setState({ isBroken: false })) : children
  }
}
