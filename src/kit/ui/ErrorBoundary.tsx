import { Component, type ErrorInfo, type ReactNode } from 'react'
import { getFirstLines, reportClientError } from '../../lib/clientErrors.ts'
import { Button } from './controls/Button.tsx'
import './error-boundary.css'

interface ErrorBoundaryProps {
  /**
   * Renders a replacement for content that has thrown an error. By default, this is a line with its
   * `name`.
   */
  renderFallback?: (retry: () => void) => ReactNode
  /**
   * Name of the content for the default error message. "The header" results in "The header could
   * not be shown."
   */
  name?: string
  children: ReactNode
}

/** Catches errors while its content renders, so that everything around it still works. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { isBroken: boolean }> {
  override state = { isBroken: false }

  static getDerivedStateFromError() {
    return { isBroken: true }
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo) {
    reportClientError('react_error_boundary', error, {
      componentStack: getFirstLines(componentStack, 10),
    })
  }

  override render() {
    const { name = 'This', renderFallback = createErrorLineRenderer(name), children } = this.props
    return this.state.isBroken ? renderFallback(() => this.setState({ isBroken: false })) : children
  }
}

const createErrorLineRenderer = (failedPartName: string) => (retry: () => void) => (
  <p className="qv-broken" role="alert">
    {failedPartName} could not be loaded.{' '}
    <Button size="small" tone="quiet" onClick={retry}>
      Try again
    </Button>
  </p>
)
