import { useState } from 'react'
import { useOpenDesignState } from '../../panel/useStudio.ts'
import { getCanvasAnnouncement, getCanvasSnapshot } from './announcements.ts'

/** Announces to screen readers what keys and buttons do to the objects on the canvas. */
export function CanvasScreenReaderAnnouncements() {
  const snapshot = useOpenDesignState(getCanvasSnapshot)
  const [announced, setAnnounced] = useState({ snapshot, message: '' })
  if (announced.snapshot !== snapshot)
    setAnnounced({
      snapshot,
      message: getCanvasAnnouncement(announced.snapshot, snapshot) ?? announced.message,
    })
  return (
    <p role="status" className="qv-hidden-text">
      {announced.message}
    </p>
  )
}
