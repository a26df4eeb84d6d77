/*
 * Tests progress reporting with a fake `post` that rejects while `isAway` is true, from success
 * through an outage to a retry. All calls share one `progress` function, so their order matters.
 */
import { expect, test, vi } from 'vitest'
import { createProgress, type OnboardingProgressEvent } from './progress.ts'

test('setup progress is sent in order, even after the service was unavailable', async () => {
  const sent: number[] = []
  let isAway = false
  const stuck: boolean[] = []
  const post = vi.fn(async ({ step }: OnboardingProgressEvent) => {
    await Promise.resolve()
    if (isAway) throw new Error('away')
    sent.push(step)
  })
  const progress = createProgress(post, (isStuck) => stuck.push(isStuck))
  const visit = (step: number) => progress({ event: 'visit', step })

  void visit(0)
  expect(await visit(1)).toBe(true)
  isAway = true
  void visit(2)
  void visit(3)
  expect(await visit(4)).toBe(false)
  expect(stuck.at(-1)).toBe(true)
  // The last call doesn't have to wait for one failed attempt per event.
  expect(post).toHaveBeenCalledTimes(3)

  isAway = false
  // No event is passed here, so steps 2 to 4 must come from the calls made during the outage.
  expect(await progress()).toBe(true)
  expect(sent).toEqual([0, 1, 2, 3, 4])
  expect(stuck.at(-1)).toBe(false)
})
