import { memo, useEffect, useRef, useState } from 'react'
import { PaperFrame } from '../../../kit/ui/index.ts'
import { layOutEmail, type EmailLayout } from './layOutEmail.ts'
import type { Draft, EmailImage } from './review.ts'

interface EmailPreviewProps {
  draft: Draft
  isNarrow: boolean
  /** Whether its images can be selected. */
  canChoose: boolean
  onChoose: (image: EmailImage) => void
}

/**
 * The complete email. It keeps its scroll position when an image changes. The buttons for selecting
 * images are on top of it, because not every browser reports clicks inside a page without scripts.
 */
export const EmailPreview = memo(function EmailPreview(props: EmailPreviewProps) {
  const { draft, isNarrow, canChoose, onChoose } = props
  const sheet = useRef<HTMLDivElement>(null)
  const [page, setPage] = useState<Document | null>(null)
  const [layout, setLayout] = useState<EmailLayout | null>(null)
  useEffect(() => {
    const frame = sheet.current?.querySelector('iframe')
    if (!frame || !page) return undefined
    const watcher = new ResizeObserver(() => {
      // A page that is being replaced no longer has a size.
      if (frame.contentDocument === page) setLayout(layOutEmail(frame, page, draft.images))
    })
    for (const element of [sheet.current!, page.documentElement]) watcher.observe(element)
    return () => watcher.disconnect()
  }, [page, draft.images])
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keyboard users need the focus to scroll.
      tabIndex={0}
      className="qv-newsletters-paper"
      data-size={isNarrow ? 'phone' : 'email'}
      role="region"
      aria-label="Newsletter"
    >
      <div ref={sheet} style={{ height: layout?.height }}>
        <PaperFrame html={draft.html} title="Full newsletter preview" onDocument={setPage} />
        {canChoose &&
          layout?.pictures.map(({ image, place }) => (
            <button
              key={image.id}
              type="button"
              aria-label={`Select image: ${image.alt}`}
              style={place}
              onClick={() => onChoose(image)}
            />
          ))}
      </div>
    </div>
  )
})
