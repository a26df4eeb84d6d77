import { confirmAndReloadPage } from '../../context/leavePage.ts'
import { Button } from '../controls/Button.tsx'
import { isOutdatedCodeFileError } from '../codeLoadErrors.ts'
import { EmptyState } from './EmptyState.tsx'

interface CodeLoadErrorProps {
  /** Says what is missing: "This panel could not be loaded". */
  title: string
  failure: unknown
  onRetry: () => void
}

/** Replaces something that can't render because its code couldn't be loaded. */
export const CodeLoadError = ({ title, failure, onRetry }: CodeLoadErrorProps) => (
  <div role="alert">
    {isOutdatedCodeFileError(failure) ? (
      <EmptyState
        icon="warning"
        title={title}
        text="Reload the page to continue."
        action={<Button onClick={confirmAndReloadPage}>Reload</Button>}
      />
    ) : (
      <EmptyState
        icon="warning"
        title={title}
        text="Check your connection, then try again."
        action={<Button onClick={onRetry}>Try again</Button>}
      />
    )}
  </div>
)
