import { Component, type ErrorInfo, type ReactNode } from 'react'
import { firstLines, reportClientError } from '../../lib/clientErrors.ts'
import './message-error.css'

interface MessageErrorBoundaryProps {
  fallbackMessage?: string
  children: ReactNode
}

const USUAL = '⚙\uFE0F Something went wrong rendering this content. This has been logged.'

/** Content that can't be drawn leaves all around it standing. */
export class MessageErrorBoundary extends Component<
  MessageErrorBoundaryProps,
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
    return <p className="qv-message-error">{this.props.fallbackMessage ?? USUAL}</p>
  }
}
