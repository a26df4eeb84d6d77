import { Component, type ErrorInfo, type ReactNode } from 'react'
import { firstLines, reportClientError } from '../../lib/clientErrors.ts'

interface ErrorBoundaryProps {
  /** Stands in the place of what broke. */
  broken: (retry: () => void) => ReactNode
  children: ReactNode
}

/** Content that can't be drawn leaves all around it standing. */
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
    const { broken, children } = this.props
    return this.state.isBroken ? broken(() => this.setState({ isBroken: false })) : children
  }
}
