import { useState } from 'react'

/**
 * Draws a long list that is here already bit by bit: `const part = useShownPart(rows)`, then its
 * `shown` rows and `<ListEnd list={part} />`. Another `subject` begins with the first ones again.
 */
export function useShownPart<Row>(rows: readonly Row[], { step = 50, subject = '' } = {}) {
  const [drawn, setDrawn] = useState({ subject, count: step })
  const count = drawn.subject === subject ? drawn.count : step
  return {
    shown: rows.slice(0, count),
    hasMore: count < rows.length,
    turning: false,
    error: null,
    showMore: () => setDrawn({ subject, count: count + step }),
  }
}
