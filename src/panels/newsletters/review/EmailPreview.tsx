import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { PaperFrame } from '../../../kit/ui/index.ts'
import { armPreviewImages } from './armPreviewImages.ts'
import type { Draft, EmailImage } from './review.ts'

interface EmailPreviewProps {
  draft: Draft
  isNarrow: boolean
  /** Its pictures can be chosen. */
  canChoose: boolean
  onChoose: (image: EmailImage) => void
}

/** The whole email. It stays where the reader was when one of its pictures has changed. */
export const EmailPreview = memo(function EmailPreview(props: EmailPreviewProps) {
  const { draft, isNarrow, canChoose, onChoose } = props
  const [page, setPage] = useState<Document | null>(null)
  const top = useRef(0)
  const open = useCallback((opened: Document) => {
    opened.scrollingElement?.scrollTo(0, top.current)
    opened.addEventListener('scroll', () => {
      top.current = opened.scrollingElement?.scrollTop ?? 0
    })
    setPage(opened)
  }, [])
  useEffect(
    () => (page && canChoose ? armPreviewImages(page, draft.images, onChoose) : undefined),
    [page, canChoose, draft.images, onChoose],
  )
  return (
    <div className="qv-newsletters-paper" data-size={isNarrow ? 'phone' : 'email'}>
      <PaperFrame html={draft.html} title="Full newsletter preview" onDocument={open} />
    </div>
  )
})
