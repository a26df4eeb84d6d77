import { useEffect, useEffectEvent, useRef } from 'react'
import { useToast } from '../../data/useToast.ts'

/**
 * Reads out what has come of a press or of long work, each time that `state` changes. Screen readers pass
 * over a notice that comes in already written. How things stood when they were first known is no news.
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
