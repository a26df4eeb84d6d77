/**
 * Returns a function that runs at most `maxConcurrent` tasks at a time. The others wait in a queue.
 */
export function createConcurrencyLimiter(maxConcurrent: number) {
  const queue: (() => void)[] = []
  let freeSlots = maxConcurrent
  return async <Result>(work: () => Promise<Result>): Promise<Result> => {
    if (freeSlots > 0) freeSlots--
    else await new Promise<void>((begin) => queue.push(begin))
    try {
      return await work()
    } finally {
      const next = queue.shift()
      if (next) next()
      else freeSlots++
    }
  }
}
