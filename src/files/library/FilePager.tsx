import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Button, IconButton } from '../../kit/ui/index.ts'

interface FilePagerProps {
  page: number
  pages: number
  disabled: boolean
  onChange: (page: number) => void
}

/** Leads through long lists, also to a page by its number. */
export function FilePager({ page, pages, disabled, onChange }: FilePagerProps) {
  const [typed, setTyped] = useState(String(page))
  const [shown, setShown] = useState(page)
  if (shown !== page) {
    setShown(page)
    setTyped(String(page))
  }
  if (pages <= 1) return null

  const isFirst = disabled || page <= 1
  const isLast = disabled || page >= pages
  const goTo = (text: string) => {
    const wanted = Number(text)
    if (text.trim() && Number.isInteger(wanted)) onChange(Math.min(Math.max(1, wanted), pages))
  }
  return (
    <nav className="qv-files-pager" aria-label="File pages">
      <Button
        tone="quiet"
        size="small"
        aria-label="First page"
        disabled={isFirst}
        onClick={() => onChange(1)}
      >
        First
      </Button>
      <IconButton
        icon={<ChevronLeft />}
        label="Previous page"
        disabled={isFirst}
        onClick={() => onChange(page - 1)}
      />
      <form
        noValidate
        onSubmit={(event) => {
          event.preventDefault()
          goTo(typed)
        }}
      >
        Page
        <input
          type="number"
          aria-label="Page number"
          min={1}
          max={pages}
          value={typed}
          disabled={disabled}
          onChange={(event) => setTyped(event.target.value)}
        />
        of {pages}
        <Button type="submit" tone="quiet" size="small" disabled={disabled || !typed}>
          Go
        </Button>
      </form>
      <IconButton
        icon={<ChevronRight />}
        label="Next page"
        disabled={isLast}
        onClick={() => onChange(page + 1)}
      />
      <Button
        tone="quiet"
        size="small"
        aria-label="Last page"
        disabled={isLast}
        onClick={() => onChange(pages)}
      >
        Last
      </Button>
    </nav>
  )
}
