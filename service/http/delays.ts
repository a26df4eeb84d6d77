import { createHash, randomInt } from 'node:crypto'
import { pause } from '../world/stream.ts'
import type { World } from '../world/world.ts'

/**
 * Delays responses, so that they arrive out of order: with `DELAY=600`, by up to 600 ms each. The
 * delay depends on the seed, the URL and the number of requests to it, so running a single test
 * with the same `SEED` repeats its delays.
 */
export function createResponseDelayer({ DELAY, SEED = String(randomInt(1e6)) }: NodeJS.ProcessEnv) {
  const maxDelay = Number(DELAY) || 0
  const counts = new WeakMap<World, Map<string, number>>()
  if (maxDelay)
    console.error(
      `Delaying every response. To repeat these delays, run with DELAY=${maxDelay} SEED=${SEED}.`,
    )

  return async (world: World, { method, url }: Request, getResponse: () => Promise<Response>) => {
    if (!maxDelay) return getResponse()
    const address = `${method} ${new URL(url).pathname}`
    const asked = counts.get(world) ?? new Map<string, number>()
    const requestCount = (asked.get(address) ?? 0) + 1
    counts.set(world, asked.set(address, requestCount))
    const response = await getResponse()
    await pause(maxDelay * hashToFraction(`${SEED} ${address} ${requestCount}`))
    return response
  }
}

/** Returns a number from 0 to 1 that only depends on the text. */
const hashToFraction = (text: string) =>
  createHash('md5').update(text).digest().readUInt32BE() / 2 ** 32
