/*
 * Runs the event queue against a fake service that can go offline and checks the sending order,
 * the results and the stuck state. Later expectations build on the events queued earlier.
 */
import { expect, test, vi } from 'vitest'
import {
  createOnboardingEventQueue,
  type OnboardingProgressEvent,
} from './createOnboardingEventQueue.ts'

test('setup progress is sent in order, even if the service was temporarily unavailable', async () => {
  const sentSteps: number[] = []
  let isOffline = false
  const stuckStates: boolean[] = []
  const post = vi.fn(async ({ step }: OnboardingProgressEvent) => {
    await Promise.resolve()
    if (isOffline) throw new Error('away')
    sentSteps.push(step)
  })
  const progress = createOnboardingEventQueue(post, (isStuck) => stuckStates.push(isStuck))
  const visit = (step: number) => progress({ event: 'visit', step })

  void visit(0)
  expect(await visit(1)).toBe(true)
  isOffline = true
  // Steps 2, 3 and 4 are queued before the next attempt starts, so they share it. It fails at 2
  // and keeps all three.
  void visit(2)
  void visit(3)
  expect(await visit(4)).toBe(false)
  expect(stuckStates.at(-1)).toBe(true)
  // Only one attempt fails, although three events are waiting. The user doesn't have to wait for
  // one attempt per event.
  expect(post).toHaveBeenCalledTimes(3)

  isOffline = false
  expect(await progress()).toBe(true)
  expect(sentSteps).toEqual([0, 1, 2, 3, 4])
  expect(stuckStates.at(-1)).toBe(false)
})
