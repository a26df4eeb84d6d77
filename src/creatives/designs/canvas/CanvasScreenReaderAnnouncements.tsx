import { useState } from 'react'
import { useOpenDesignState } from '../../panel/useStudio.ts'
import { getCanvasChangeAnnouncement, getCanvasStateForAnnouncements } from './announcements.ts'

/** Announces to screen readers what keys and buttons do to the objects on the canvas. */
export function CanvasScreenReaderAnnouncements() {
  const snapshot = useOpenDesignState(getCanvasStateForAnnouncements)
  const [announced, setAnnounced] = useState({ snapshot, message: '' })
  if (announced.snapshot !== snapshot)
    setAnnounced({
      snapshot,
      message: getCanvasChangeAnnouncement(announced.snapshot, snapshot) ?? announced.message,
    })
  return (
    <p role="status" className="qv-hidden-text">
      {announced.message}
    </p>
  )
}
