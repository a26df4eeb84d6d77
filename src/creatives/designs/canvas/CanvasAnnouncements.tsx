import { useState } from 'react'
import { useDesign } from '../../panel/useStudio.ts'
import { getAnnouncement, getCanvasSnapshot } from './announcements.ts'

/** Announces to screen readers what keys and buttons do to the objects on the canvas. */
export function CanvasAnnouncements() {
  const snapshot = useDesign(getCanvasSnapshot)
  const [announced, setAnnounced] = useState({ snapshot, message: '' })
  if (announced.snapshot !== snapshot)
    setAnnounced({
      snapshot,
      message: getAnnouncement(announced.snapshot, snapshot) ?? announced.message,
    })
  return (
    <p role="status" className="qv-hidden-text">
      {announced.message}
    </p>
  )
}
