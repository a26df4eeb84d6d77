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
  /**
   * Must be called before each render. Sets the current time, from which the plugin calculates how
   * far each new piece of text has faded in.
   */
  begin(): void
}

/**
 * Creates a Markdown plugin that fades in new text. It remembers when the text at each position was
 * first displayed, so that nothing fades in twice.
 */
export function createStreamArrivalPlugin(
  displayedLength: number,
  clock = () => performance.now(),
): StreamArrivals {
  let arrivals: Arrival[] = []
  let now = 0
  return {
    begin() {
      now = clock()
      arrivals = arrivals.filter(({ at }) => now - at < FADE_MS)
    },

    appliesTo: ({ end }) => end > (arrivals[0]?.start ?? displayedLength),

    render({ text, start }) {
      const end = start + text.length
      if (end > displayedLength) {
        arrivals.push({ start: Math.max(start, displayedLength), end, at: now })
        displayedLength = end
      }
      const parts: ReactNode[] = []
      let from = start
      for (const arrival of arrivals) {
        const first = Math.max(from, arrival.start)
        const last = Math.min(end, arrival.end)
        if (first >= last) continue
        parts.push(text.slice(from - start, first - start))
        parts.push(
          <FadeInText key={first} age={now - arrival.at}>
            {text.slice(first - start, last - start)}
          </FadeInText>,
        )
        from = last
      }
      return [...parts, text.slice(from - start)]
    },
  }
}

/**
 * Text that fades in. After a remount, the animation continues instead of restarting, because it
 * skips the first `age` milliseconds.
 */
function FadeInText({ age, children }: { age: number; children: string }) {
  const [delay] = useState(`-${Math.round(age)}ms`)
  return (
    <span className="qv-stream-arrival" style={{ animationDelay: delay }}>
      {children}
    </span>
  )
}
