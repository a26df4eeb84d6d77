/**
 * Like `Promise.all`, but rejects only after all promises have settled. Otherwise, a retry could
 * reuse a request that is still pending and about to fail, too.
 */
export async function settleAll<Value>(promises: readonly Promise<Value>[]): Promise<Value[]> {
  await Promise.allSettled(promises)
  return Promise.all(promises)
}
