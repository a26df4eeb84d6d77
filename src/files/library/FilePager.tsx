import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Button, IconButton, NumberInput, useTellNews } from '../../kit/ui/index.ts'

interface FilePagerProps {
  page: number
  pages: number
  /** Clicks are ignored while a page is loading. The buttons stay enabled to keep the focus. */
  isWaiting: boolean
  onChange: (page: number) => void
}

/** Navigation for long lists. The user can also enter a page number. */
export function FilePager({ page, pages, isWaiting, onChange }: FilePagerProps) {
  const [typed, setTyped] = useState(String(page))
  const [shown, setShown] = useState(page)
  if (shown !== page) {
    setShown(page)
    setTyped(String(page))
  }
  useTellNews(page, `Page ${page} of ${pages}`)
  if (pages <= 1) return null

  const isFirst = page <= 1
  const isLast = page >= pages
  const turnTo = (next: number) => {
    if (!isWaiting) onChange(next)
  }
  const goTo = (text: string) => {
    const wanted = Number(text)
    if (text.trim() && Number.isInteger(wanted)) turnTo(Math.min(Math.max(1, wanted), pages))
  }
  return (
    <nav className="qv-files-pager" aria-label="File pages" aria-busy={isWaiting} data-qv-foot="">
      <Button
        tone="quiet"
        size="small"
        aria-label="First page"
        disabled={isFirst}
        onClick={() => turnTo(1)}
      >
        First
      </Button>
      <IconButton
        icon={<ChevronLeft />}
        label="Previous page"
        disabled={isFirst}
        onClick={() => turnTo(page - 1)}
      />
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault()
          goTo(typed)
        }}
      >
        <span>Page</span>
        <NumberInput
          inText
          aria-label="Page number"
          min={1}
          max={pages}
          value={typed}
          readOnly={isWaiting}
          onChange={setTyped}
        />
        of {pages}
        <Button type="submit" tone="quiet" size="small" disabled={!typed}>
          Go
        </Button>
      </form>
      <IconButton
        icon={<ChevronRight />}
        label="Next page"
        disabled={isLast}
        onClick={() => turnTo(page + 1)}
      />
      <Button
        tone="quiet"
        size="small"
        aria-label="Last page"
        disabled={isLast}
        onClick={() => turnTo(pages)}
      >
        Last
      </Button>
    </nav>
  )
}
