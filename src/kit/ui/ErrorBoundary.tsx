import { Component, type ErrorInfo, type ReactNode } from 'react'
import { firstLines, reportClientError } from '../../lib/clientErrors.ts'
import { Button } from './controls/Button.tsx'
import './error-boundary.css'

interface ErrorBoundaryProps {
  /** What to render instead of the broken content. By default, this is a line with its `name`. */
  renderFallback?: (retry: () => void) => ReactNode
  /** Name of the content for this line: "The header". */
  name?: string
  children: ReactNode
}

/** If its content can't render, everything around it still works. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { isBroken: boolean }> {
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
    const { name = 'This', renderFallback = renderErrorLine(name), children } = this.props
    return this.state.isBroken ? renderFallback(() => this.setState({ isBroken: false })) : children
  }
}

const renderErrorLine = (name: string) => (retry: () => void) => (
  <p className="qv-broken" role="alert">
    {name} could not be shown.{' '}
    <Button size="small" tone="quiet" onClick={retry}>
      Try again
    </Button>
  </p>
)
