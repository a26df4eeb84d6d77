import { Component, type ErrorInfo, type ReactNode } from 'react'
import { firstLines, reportClientError } from '../../../lib/clientErrors.ts'

/** Content that can't be drawn leaves all around it standing. */
export class MessageErrorBoundary extends Component<
  { children: ReactNode },
  { isBroken: boolean }
> {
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
    if (!this.state.isBroken) return this.props.children
    return <p className="qv-message-error">Error rendering this message.</p>
  }
}
