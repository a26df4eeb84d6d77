import { useState, type ReactNode } from 'react'
import type { MarkdownTextPlugin } from '../../../../kit/ui/markdown/MarkdownBlocks.tsx'

/** How long new text fades in. Must match the style sheet. */
const FADE_MS = 340

interface Arrival {
  start: number
  end: number
  at: number
}

interface StreamArrivals extends MarkdownTextPlugin {
  /** Must be called before each render. */
  begin(): void
}

/**
 * Fades in new text. Remembers by offset when each part was displayed first, so that nothing fades
 * in twice.
 */
export function createStreamArrivalPlugin(
  seen: number,
  clock = () => performance.now(),
): StreamArrivals {
  let arrivals: Arrival[] = []
  let now = 0
  return {
    begin() {
      now = clock()
      arrivals = arrivals.filter(({ at }) => now - at < FADE_MS)
    },

    covers: ({ end }) => end > (arrivals[0]?.start ?? seen),

    draw({ text, start }) {
      const end = start + text.length
      if (end > seen) {
        arrivals.push({ start: Math.max(start, seen), end, at: now })
        seen = end
      }
      const parts: ReactNode[] = []
      let from = start
      for (const arrival of arrivals) {
        const first = Math.max(from, arrival.start)
        const last = Math.min(end, arrival.end)
        if (first >= last) continue
        parts.push(text.slice(from - start, first - start))
        parts.push(
          <Arriving key={first} age={now - arrival.at}>
            {text.slice(first - start, last - start)}
          </Arriving>,
        )
        from = last
      }
      return [...parts, text.slice(from - start)]
    },
  }
}

/**
 * After a re-render, the animation continues. After a remount, it starts at the text's current age.
 */
function Arriving({ age, children }: { age: number; children: string }) {
  const [delay] = useState(`-${Math.round(age)}ms`)
  return (
    <span className="qv-stream-arrival" style={{ animationDelay: delay }}>
      {children}
    </span>
  )
}
