/*
 * Shows the state of a connection and lets the user test live access. The status texts come in as
 * props, while the test keeps its own state and sends its own request. A click runs
 * `testWorkspaceConnection`, which turns both answers and failures into a `TestResult` that is
 * displayed and announced. Changing the account or removing the line aborts a running test, and
 * its late result is ignored.
 */
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { Button, HelpTrigger, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import { formatDateTimeOrMissing } from './dates.ts'
import { buildWorkspaceApiClient } from './requests.ts'

interface ConnectionLineProps {
  provider: WorkspaceProvider
  /**
   * Only marks the status text for styling. Whether the test button appears depends on `canTest`.
   */
  isConnected: boolean
  /** Status and name of the connected account, such as "Connection saved · Brightwater". */
  statusText: string
  /** When the connection was last checked, such as "Checked Dec 12, 2026, 7:00 AM". */
  checkedText: ReactNode
  help: ReactNode
  /**
   * Identifies the connected account. If it changes, the result of the last connection test is
   * removed.
   */
  accountKey?: string
  canTest?: boolean
  /** Additional buttons at the end of the line. */
  actions?: ReactNode
}

/** A line with the status of the connection, a test button and help. */
export function ConnectionStatusLine(props: ConnectionLineProps) {
  const {
    provider,
    isConnected,
    statusText,
    checkedText,
    help,
    accountKey = '',
    canTest = true,
    actions,
  } = props
  // The key ties the test to provider and account. When either changes, React mounts a new
  // `ConnectionTest`, which drops the old result and aborts the old request.
  return (
    <div className="qv-workspace-connection">
      <div>
        <span data-connected={isConnected}>{statusText}</span>
        {checkedText && <span>{checkedText}</span>}
      </div>
      {canTest && <ConnectionTest key={`${provider} ${accountKey}`} provider={provider} />}
      <HelpTrigger title="How does this work?">{help}</HelpTrigger>
      {actions}
    </div>
  )
}

/**
 * Failures have the same shape, but without a time or coverage.
 */
interface TestResult {
  ok: boolean
  message: string
  checkedAt?: string | undefined
  coverage?: string | undefined
}

function ConnectionTest({ provider }: { provider: WorkspaceProvider }) {
  const [result, setResult] = useState<TestResult | null>(null)
  const [isRunning, setRunning] = useState(false)
  // A ref, because replacing the controller must not cause a render and the cleanup needs the
  // latest one.
  const controller = useRef<AbortController | null>(null)
  // The inner function runs when the component is removed. It reads the ref at that moment, so it
  // aborts the test that is running then.
  useEffect(() => () => controller.current?.abort(), [])

  // Ignores clicks during a test, so there is one controller and one request at a time.
  async function runConnectionTest() {
    if (isRunning) return
    controller.current = new AbortController()
    const { signal } = controller.current
    setRunning(true)
    // Removes the previous result, so that an old success isn't displayed next to "Testing…".
    setResult(null)
    const testResult = await testWorkspaceConnection(provider, signal)
    // An aborted request also returns a result, because failures are caught further down. Without
    // this check, the abort would be handled like a failed test.
    if (signal.aborted) return
    setResult(testResult)
    setRunning(false)
  }

  // A failed test has no time, so the message then stands alone. Otherwise the time of day follows
  // the message, and the tooltip has the full date.
  const time = parseTimeFromService(result?.checkedAt)
  const timeText = time && formatDateWithOptions(time, { hour: 'numeric', minute: '2-digit' })
  const dateAndTimeText = time && formatDateTimeOrMissing(result?.checkedAt)
  useAnnounceStateChange(result, result?.message)
  return (
    <>
      <Button
        tone="quiet"
        size="small"
        aria-label={`Test ${provider} connection`}
        busy={isRunning}
        onClick={() => void runConnectionTest()}
      >
        {isRunning ? 'Testing…' : 'Test'}
      </Button>
      {result && (
        <span
          role="status"
          className="qv-workspace-tested"
          data-ok={result.ok}
          title={[dateAndTimeText, result.coverage].filter(Boolean).join(' · ')}
        >
          {result.message}
          {timeText && ` · ${timeText}`}
        </span>
      )}
    </>
  )
}

/**
 * Reports failures as a result instead of throwing, which lets the caller reset its running state
 * without a `try`.
 */
async function testWorkspaceConnection(
  provider: WorkspaceProvider,
  signal: AbortSignal,
): Promise<TestResult> {
  try {
    const response = await buildWorkspaceApiClient(provider).testConnection(signal)
    // The fallback text applies whenever the message is empty, whatever `ok` says.
    return {
      ok: response.ok,
      message: response.message || 'The provider did not confirm live access.',
      checkedAt: response.checked_at,
      coverage: response.coverage,
    }
  } catch (failure) {
    return { ok: false, message: getConnectionTestError(failure) }
  }
}

/**
 * Checks the kind before the status. An error that isn't a `RequestError` gets an empty kind and
 * status 0, so it matches no special case and ends in the general message.
 */
function getConnectionTestError(failure: unknown): string {
  const { kind, status } = failure instanceof RequestError ? failure : { kind: '', status: 0 }
  if (kind === 'timeout')
    return 'The test timed out. Live access is unconfirmed; your saved list is retained.'
  if (status === 429) return 'Too many tests. Wait a minute, then try again.'
  if (status === 403) return 'Your role cannot run this test. Ask an administrator.'
  return getErrorMessage(failure)
}
