/**
 * Progress event of the setup. The service stores the progress, so that the user can continue on
 * any device.
 */
export type OnboardingProgressEvent =
  | { event: 'visit' | 'pause'; step: number }
  | { event: 'advance' | 'skip_tools'; step: number; next_step: number }
  | { event: 'finish'; step: number; visible: boolean }

/**
 * Creates a function that sends events in order, one at a time. If an event fails, the next call
 * tries it again first. A call without an event only retries. Resolves to true once all events have
 * been sent.
 */
export function createOnboardingEventQueue(
  sendEvent: (event: OnboardingProgressEvent) => Promise<unknown>,
  onStuckChange: (isStuck: boolean) => void,
) {
  const queue: OnboardingProgressEvent[] = []
  // Each attempt sends the whole queue. At most one attempt is running and one is waiting for it.
  // With a separate attempt for each event, the user would have to wait for all of them to fail.
  let latestAttempt: Promise<boolean> = Promise.resolve(true)
  let isAttemptWaiting = false

  return function queueOnboardingEvent(event?: OnboardingProgressEvent): Promise<boolean> {
    if (event) queue.push(event)
    if (!isAttemptWaiting) {
      isAttemptWaiting = true
      latestAttempt = latestAttempt.then(() => {
        isAttemptWaiting = false
        return sendQueue()
      })
    }
    return latestAttempt
  }

  async function sendQueue(): Promise<boolean> {
    while (queue[0]) {
      try {
        await sendEvent(queue[0])
      } catch {
        onStuckChange(true)
        return false
      }
      queue.shift()
    }
    onStuckChange(false)
    return true
  }
}
