import { useEffect, useRef, type ReactNode } from 'react'
import { scrollMotion } from '../../../kit/motion/index.ts'
import { Button, Hint } from '../../../kit/ui/index.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { confirmLeaveEdits } from '../studio/edits.ts'

/** Edits whose editor has shown itself. */
const shown = new WeakSet<object>()

interface EditorFrameProps {
  /** What it is to those who can't see it. */
  label: string
  title: string
  note: string
  /** Something runs that has to end first. */
  disabled: boolean
  children: ReactNode
}

/** An editor below the timeline. It shows itself when it opens, since its button stands above it. */
export function EditorFrame({ label, title, note, disabled, children }: EditorFrameProps) {
  const studio = useVideoStudio()
  const heading = useRef<HTMLHeadingElement>(null)
  const edit = useVideo(({ shotEdit, timelineEdit }) => (shotEdit ?? timelineEdit)?.original)
  useEffect(() => {
    // Another tab of the video was looked at meanwhile: the focus is there.
    if (!edit || shown.has(edit)) return
    shown.add(edit)
    heading.current?.focus({ preventScroll: true })
    heading.current?.scrollIntoView({
      block: 'center',
      behavior: scrollMotion(),
    })
  }, [edit])
  return (
    <section className="qv-shot-editor qv-shape-container" aria-label={label}>
      <header>
        <div>
          <h4 ref={heading} tabIndex={-1}>
            {title}
          </h4>
          <Hint>{note}</Hint>
        </div>
        <Button
          size="small"
          tone="quiet"
          disabled={disabled}
          onClick={() => confirmLeaveEdits(studio)}
        >
          Close editor
        </Button>
      </header>
      {children}
    </section>
  )
}
