/**
 * Like `Promise.all`, but rejects only after all promises have settled. Otherwise, the user could
 * retry while some requests are still pending, and the retry would reuse them although they are
 * about to fail, too.
 */
export async function waitForAllPromises<Value>(
  promises: readonly Promise<Value>[],
): Promise<Value[]> {
  await Promise.allSettled(promises)
  return Promise.all(promises)
}
