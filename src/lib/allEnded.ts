/** `Promise.all` that fails only when all have ended: another try then joins none that will fail, too. */
export async function allEnded<Value>(promises: readonly Promise<Value>[]): Promise<Value[]> {
  await Promise.allSettled(promises)
  return Promise.all(promises)
}
