import { useEffect, useEffectEvent, useRef } from 'react'
import { useToast } from '../../data/useToast.ts'

/**
 * Tells screen reader users the result of a click or a long task each time `state` changes, because
 * screen readers ignore a notice that already contains its text when it appears. The first known
 * state isn't announced.
 */
export function useTellNews(state: unknown, news: string | false | null | undefined): void {
  const say = useToast('screen-reader')
  const known = useRef(state)
  const tell = useEffectEvent(() => {
    const before = known.current
    known.current = state
    if (before !== undefined && before !== state && news) say(news)
  })
  useEffect(() => tell(), [state])
}
