import { memo, useEffect, useRef, useState } from 'react'
import { HtmlDocumentFrame } from '../../../kit/ui/index.ts'
import { fitEmailInFrame, type EmailLayout } from './fitEmailInFrame.ts'
import type { Draft, EmailImage } from './review.ts'

interface EmailPreviewProps {
  draft: Draft
  isNarrow: boolean
  /** Whether the user can select images in the email. */
  canChoose: boolean
  onChoose: (image: EmailImage) => void
}

/**
 * Displays the complete email of a newsletter. The buttons for selecting its images are on top of
 * the email, because not every browser reports clicks inside a page without scripts. The scroll
 * position is kept when an image changes.
 */
export const EmailPreview = memo(function EmailPreview(props: EmailPreviewProps) {
  const { draft, isNarrow, canChoose, onChoose } = props
  const container = useRef<HTMLDivElement>(null)
  const [emailDocument, setEmailDocument] = useState<Document | null>(null)
  const [layout, setLayout] = useState<EmailLayout | null>(null)
  useEffect(() => {
    const frame = container.current?.querySelector('iframe')
    if (!frame || !emailDocument) return undefined
    const resizeObserver = new ResizeObserver(() => {
      // Only measure the current email. While it's being replaced, the old document has no size.
      if (frame.contentDocument === emailDocument)
        setLayout(fitEmailInFrame(frame, emailDocument, draft.images))
    })
    for (const element of [container.current!, emailDocument.documentElement])
      resizeObserver.observe(element)
    return () => resizeObserver.disconnect()
  }, [emailDocument, draft.images])
  return (
    <div
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keyboard users need the focus to scroll.
      tabIndex={0}
      className="qv-newsletters-paper"
      data-size={isNarrow ? 'phone' : 'email'}
      role="region"
      aria-label="Newsletter"
    >
      <div ref={container} style={{ height: layout?.height }}>
        <HtmlDocumentFrame
          html={draft.html}
          title="Full newsletter preview"
          onDocument={setEmailDocument}
        />
        {canChoose &&
          layout?.pictures.map(({ image, position }) => (
            <button
              key={image.id}
              type="button"
              aria-label={`Select image: ${image.alt}`}
              style={position}
              onClick={() => onChoose(image)}
            />
          ))}
      </div>
    </div>
  )
})
