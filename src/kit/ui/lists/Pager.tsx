import { ChevronLeft, ChevronRight } from 'lucide-react'
import { IconButton } from '../controls/IconButton.tsx'
import './pager.css'

interface PagerProps {
  page: number
  pages: number
  /** What is listed, for those who hear it: "Contacts". */
  label: string
  /** What stands in place of "Page 2 of 9". */
  summary?: string
  disabled?: boolean
  onChange: (page: number) => void
}

/** Nothing where there is only one page. */
export function Pager({ page, pages, label, summary, disabled = false, onChange }: PagerProps) {
  if (pages <= 1) return null
  return (
    <nav className="qv-pager" aria-label={`${label}: pages`}>
      <IconButton
        icon={<ChevronLeft aria-hidden="true" />}
        label="Previous page"
        disabled={disabled || page <= 1}
        onClick={() => onChange(page - 1)}
      />
      <span aria-live="polite">{summary ?? `Page ${page} of ${pages}`}</span>
      <IconButton
        icon={<ChevronRight aria-hidden="true" />}
        label="Next page"
        disabled={disabled || page >= pages}
        onClick={() => onChange(page + 1)}
      />
    </nav>
  )
}
