import { Component, type ReactNode } from 'react'
import { PanelProblem } from './PanelStandIn.tsx'

interface PanelBoundaryProps {
  onClose: () => void
  children: ReactNode
}

/** A panel that breaks leaves all else standing. */
export class PanelBoundary extends Component<PanelBoundaryProps, { isBroken: boolean }> {
  override state = { isBroken: false }

  static getDerivedStateFromError() {
    return { isBroken: true }
  }

  override render() {
    if (!this.state.isBroken) return this.props.children
    return (
      <PanelProblem
        title="Something went wrong in this panel"
        text="The rest of the app is not affected."
        onRetry={() => this.setState({ isBroken: false })}
        onClose={this.props.onClose}
      />
    )
  }
}
