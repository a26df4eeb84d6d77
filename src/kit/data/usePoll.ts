import { use, useEffect, useEffectEvent } from 'react'
import { pollUntilStopped, type PollOptions } from '../../lib/poll.ts'
import { OpenContext } from '../context/panelContexts.ts'

interface UsePollOptions extends PollOptions {
  everyMs: number
  /** Polls only while this is true. */
  enabled?: boolean
}

/**
 * Polls while the surrounding panel is open:
 * `usePoll(runs.reload, { everyMs: 5000, enabled: isRunning })`.
 */
export function usePoll(
  work: (signal: AbortSignal) => unknown,
  {
    enabled = true,
    everyMs,
    firstRun = 'later',
    whenHidden = 'pause',
    maxBackOffMs = 0,
    onConnectionLost,
  }: UsePollOptions,
): void {
  const isOn = use(OpenContext) && enabled
  const runLatestWork = useEffectEvent(work)
  const handleLost = useEffectEvent(() => onConnectionLost?.())
  useEffect(() => {
    if (!isOn) return
    return pollUntilStopped((signal) => runLatestWork(signal), {
      everyMs,
      firstRun,
      whenHidden,
      maxBackOffMs,
      onConnectionLost: () => handleLost(),
    })
  }, [isOn, everyMs, firstRun, whenHidden, maxBackOffMs])
}
