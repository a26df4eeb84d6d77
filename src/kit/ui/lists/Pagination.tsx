import { ChevronLeft, ChevronRight } from 'lucide-react'
import { Button, type ButtonProps } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { useIsFilledSearchFieldFocused } from './useAnnounceResultCount.ts'
import './pager.css'

interface PaginationProps {
  page: number
  pages: number
  /** What is listed, for screen readers: "Contacts". */
  label: string
  /** Replaces the text "Page 2 of 9". */
  summary?: string | undefined
  /** Texts for the buttons instead of arrows: `['← Previous', 'Next →']`. */
  buttonTexts?: readonly [previous: string, next: string]
  disabled?: boolean
  /** Displays the pager even if there is only one page. */
  showsSinglePage?: boolean
  onChange: (page: number) => void
}

/**
 * Buttons for moving between the pages of a list. Renders nothing if there is only one page, unless
 * `showsSinglePage` is set.
 */
export function Pagination(props: PaginationProps) {
  const {
    page,
    pages,
    label,
    summary,
    buttonTexts,
    disabled = false,
    showsSinglePage = false,
    onChange,
  } = props
  const isSearching = useIsFilledSearchFieldFocused()
  if (pages <= 1 && !showsSinglePage) return null
  const previousButton = { disabled: disabled || page <= 1, onClick: () => onChange(page - 1) }
  const nextButton = { disabled: disabled || page >= pages, onClick: () => onChange(page + 1) }
  return (
    <nav className="qv-pager" aria-label={`${label}: pages`}>
      {buttonTexts ? (
        <TextButton {...previousButton}>{buttonTexts[0]}</TextButton>
      ) : (
        <IconButton
          icon={<ChevronLeft aria-hidden="true" />}
          label="Previous page"
          {...previousButton}
        />
      )}
      <span aria-live={isSearching ? 'off' : 'polite'}>
        {summary ?? `Page ${page} of ${pages}`}
      </span>
      {buttonTexts ? (
        <TextButton {...nextButton}>{buttonTexts[1]}</TextButton>
      ) : (
        <IconButton icon={<ChevronRight aria-hidden="true" />} label="Next page" {...nextButton} />
      )}
    </nav>
  )
}

const TextButton = (props: ButtonProps) => <Button tone="quiet" size="small" {...props} />
