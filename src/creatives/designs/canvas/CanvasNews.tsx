import { useState } from 'react'
import { useDesign } from '../../panel/useStudio.ts'
import { newsOf, seenOf } from './news.ts'

/** Announces to screen readers what keys and buttons do to the objects on the canvas. */
export function CanvasNews() {
  const now = useDesign(seenOf)
  const [heard, setHeard] = useState({ seen: now, news: '' })
  if (heard.seen !== now) setHeard({ seen: now, news: newsOf(heard.seen, now) ?? heard.news })
  return (
    <p role="status" className="qv-hidden-text">
      {heard.news}
    </p>
  )
}
