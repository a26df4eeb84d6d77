import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Button, IconButton, NumberInput, useAnnounceStateChange } from '../../kit/ui/index.ts'

interface FilePagerProps {
  page: number
  pages: number
  /**
   * Whether a page is loading. Clicks are then ignored, but the buttons stay enabled, because a
   * disabled button would lose the focus.
   */
  isLoading: boolean
  onChange: (page: number) => void
}

/**
 * Buttons for moving between the pages of a long list of files, and a field for entering a page
 * number.
 */
export function FilePager({ page, pages, isLoading, onChange }: FilePagerProps) {
  const [input, setInput] = useState(String(page))
  const [shownPage, setShownPage] = useState(page)
  if (shownPage !== page) {
    setShownPage(page)
    setInput(String(page))
  }
  useAnnounceStateChange(page, `Page ${page} of ${pages}`)
  if (pages <= 1) return null

  const isFirst = page <= 1
  const isLast = page >= pages
  const changePage = (next: number) => {
    if (!isLoading) onChange(next)
  }
  const goToTypedPage = (text: string) => {
    const requestedPage = Number(text)
    if (text.trim() && Number.isInteger(requestedPage))
      changePage(Math.min(Math.max(1, requestedPage), pages))
  }
  return (
    <nav className="qv-files-pager" aria-label="File pages" aria-busy={isLoading} data-qv-foot="">
      <Button
        tone="quiet"
        size="small"
        aria-label="First page"
        disabled={isFirst}
        onClick={() => changePage(1)}
      >
        First
      </Button>
      <IconButton
        icon={<ChevronLeft />}
        label="Previous page"
        disabled={isFirst}
        onClick={() => changePage(page - 1)}
      />
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault()
          goToTypedPage(input)
        }}
      >
        <span>Page</span>
        <NumberInput
          isTextValue
          aria-label="Page number"
          min={1}
          max={pages}
          value={input}
          readOnly={isLoading}
          onChange={setInput}
        />
        of {pages}
        <Button type="submit" tone="quiet" size="small" disabled={!input}>
          Go
        </Button>
      </form>
      <IconButton
        icon={<ChevronRight />}
        label="Next page"
        disabled={isLast}
        onClick={() => changePage(page + 1)}
      />
      <Button
        tone="quiet"
        size="small"
        aria-label="Last page"
        disabled={isLast}
        onClick={() => changePage(pages)}
      >
        Last
      </Button>
    </nav>
  )
}
