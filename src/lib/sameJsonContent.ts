/**
 * Whether both values are the same JSON. The order of fields doesn't matter, and undefined fields
 * are ignored. Objects that both values share are skipped, so comparing a large document with its
 * previous state is fast.
 */
export function sameJsonContent(one: unknown, other: unknown): boolean {
  if (one === other || Object.is(one, other)) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false
  if (Array.isArray(one) || Array.isArray(other))
    return (
      Array.isArray(one) &&
      Array.isArray(other) &&
      one.length === other.length &&
      one.every((item, index) => sameJsonContent(item, other[index]))
    )
  const [members, others] = [one, other] as Record<string, unknown>[]
  return [...new Set([...Object.keys(one), ...Object.keys(other)])].every((name) =>
    sameJsonContent(members?.[name], others?.[name]),
  )
}
