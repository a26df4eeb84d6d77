import type { ReactNode } from 'react'
import { ErrorBoundary } from '../../../kit/ui/index.ts'

export const MessageErrorBoundary = ({ children }: { children: ReactNode }) => (
  <ErrorBoundary
    renderFallback={() => <p className="qv-message-error">Error rendering this message.</p>}
  >
    {children}
  </ErrorBoundary>
)
