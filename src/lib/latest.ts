/**
 * Hands out tickets for overlapping work, of which only the newest may apply its result:
 * `const current = latest.take(); …await…; if (!current()) return`.
 */
export function createLatest() {
  let newest = 0
  return {
    take() {
      const ticket = ++newest
      return () => ticket === newest
    },
    /** Makes all work in flight stale. */
    drop() {
      newest++
    },
  }
}

export type Latest = ReturnType<typeof createLatest>
