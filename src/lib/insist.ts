import { isAway, isOverLimit } from './http.ts'
import { pause } from './pause.ts'

const EVERY_MS = 10_000
const MAX_MS = 60_000

const isKeptBack = (failure: unknown) => isAway(failure) || isOverLimit(failure)

/** Asks again for a minute what a broken line or the service's limit keeps back, or `mayPass` allows. */
export async function insist<Answer>(
  ask: () => Promise<Answer>,
  signal?: AbortSignal,
  mayPass: (failure: unknown) => boolean = isKeptBack,
): Promise<Answer> {
  let failingSince: number | null = null
  for (;;) {
    try {
      return await ask()
    } catch (failure) {
      failingSince ??= Date.now()
      if (!mayPass(failure) || Date.now() - failingSince >= MAX_MS) throw failure
      await pause(EVERY_MS, signal)
      if (signal?.aborted) throw failure
    }
  }
}
