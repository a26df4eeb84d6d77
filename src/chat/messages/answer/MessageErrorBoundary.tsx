import type { ReactNode } from 'react'
import { ErrorBoundary } from '../../../kit/ui/index.ts'

export const MessageErrorBoundary = ({ children }: { children: ReactNode }) => (
  <ErrorBoundary broken={() => <p className="qv-message-error">Error rendering this message.</p>}>
    {children}
  </ErrorBoundary>
)
