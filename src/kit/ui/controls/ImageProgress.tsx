import { useState } from 'react'
import { formatTimerDuration } from '../../../lib/time.ts'
import { useClock } from '../../data/useClock.ts'
import { ProgressBar } from './ProgressBar.tsx'
import { Spinner } from './Spinner.tsx'
import './image-progress.css'

interface ImageProgressProps {
  label: string
  /** Text of the second line. */
  note?: string
}

/** A placeholder for the result of a long task. It counts the time since it appeared. */
export function ImageProgress({ label, note = 'You can keep using chat.' }: ImageProgressProps) {
  const [startedAt] = useState(Date.now)
  const elapsed = useClock(1000, (now) => formatTimerDuration((now - startedAt) / 1000))
  return (
    <div className="qv-image-progress qv-shape-container" data-qv-image-progress="inline">
      <Spinner />
      <div>
        <strong role="status">{label}</strong>
        <p>{note}</p>
      </div>
      <ProgressBar label={label} value={null} text="In progress; exact percentage unavailable" />
      <small aria-hidden="true">Elapsed: {elapsed}</small>
    </div>
  )
}
