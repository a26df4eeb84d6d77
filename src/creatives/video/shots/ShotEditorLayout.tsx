import { useEffect, useRef, type ReactNode } from 'react'
import { getScrollBehavior } from '../../../kit/motion/index.ts'
import { Button, HintText } from '../../../kit/ui/index.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { confirmAndDiscardShotOrTimelineEdits } from '../studio/edits.ts'

/**
 * Identifies editors that have already scrolled into view, by the original of their edit. This
 * prevents scrolling to the same editor twice.
 */
const revealedEditors = new WeakSet<object>()

interface ShotEditorLayoutProps {
  /** Name of the editor for screen readers. */
  label: string
  title: string
  note: string
  /**
   * Whether "Close editor" is disabled, because an upload or a still preview has to finish first.
   */
  isCloseDisabled: boolean
  children: ReactNode
}

/**
 * Layout of the editors below a movie's timeline. The editor scrolls into view when it opens,
 * because the button for it is further up.
 */
export function ShotEditorLayout({
  label,
  title,
  note,
  isCloseDisabled,
  children,
}: ShotEditorLayoutProps) {
  const studio = useVideoStudio()
  const heading = useRef<HTMLHeadingElement>(null)
  // This object stays the same until another editor opens.
  const editIdentity = useVideo(
    ({ shotEdit, timelineEdit }) => (shotEdit ?? timelineEdit)?.original,
  )
  useEffect(() => {
    // If the user has left the tab and come back, don't move the focus or scroll again.
    if (!editIdentity || revealedEditors.has(editIdentity)) return
    revealedEditors.add(editIdentity)
    heading.current?.focus({ preventScroll: true })
    heading.current?.scrollIntoView({
      block: 'center',
      behavior: getScrollBehavior(),
    })
  }, [editIdentity])
  return (
    <section className="qv-shot-editor qv-shape-container" aria-label={label}>
      <header>
        <div>
          <h4 ref={heading} tabIndex={-1}>
            {title}
          </h4>
          <HintText>{note}</HintText>
        </div>
        <Button
          size="small"
          tone="quiet"
          disabled={isCloseDisabled}
          onClick={() => confirmAndDiscardShotOrTimelineEdits(studio)}
        >
          Close editor
        </Button>
      </header>
      {children}
    </section>
  )
}
