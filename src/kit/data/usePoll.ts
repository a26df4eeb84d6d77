import { use, useEffect, useEffectEvent } from 'react'
import { startPoll, type PollOptions } from '../../lib/poll.ts'
import { OpenContext } from '../context/panelContexts.ts'

interface UsePollOptions extends PollOptions {
  everyMs: number
  /** Polls only while this is true. */
  when?: boolean
}

/**
 * Polls while the surrounding panel is open:
 * `usePoll(runs.reload, { everyMs: 5000, when: isRunning })`.
 */
export function usePoll(
  work: (signal: AbortSignal) => unknown,
  {
    when = true,
    everyMs,
    first = 'later',
    whenHidden = 'pause',
    backOffMs = 0,
    onLost,
  }: UsePollOptions,
): void {
  const isOn = use(OpenContext) && when
  const ask = useEffectEvent(work)
  const handleLost = useEffectEvent(() => onLost?.())
  useEffect(() => {
    if (!isOn) return
    return startPoll((signal) => ask(signal), {
      everyMs,
      first,
      whenHidden,
      backOffMs,
      onLost: () => handleLost(),
    })
  }, [isOn, everyMs, first, whenHidden, backOffMs])
}
