import { ChevronLeft, ChevronRight } from 'lucide-react'
import { Button, type ButtonProps } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import { useIsSearching } from './useTellFound.ts'
import './pager.css'

interface PagerProps {
  page: number
  pages: number
  /** What is listed, for screen readers: "Contacts". */
  label: string
  /** Replaces the text "Page 2 of 9". */
  summary?: string | undefined
  /** Texts for the buttons instead of arrows: `['← Previous', 'Next →']`. */
  words?: readonly [previous: string, next: string]
  disabled?: boolean
  /** Also shown if there is only one page. */
  always?: boolean
  onChange: (page: number) => void
}

/** Renders nothing if there is only one page, unless `always` is set. */
export function Pager(props: PagerProps) {
  const { page, pages, label, summary, words, disabled = false, always = false, onChange } = props
  const isSearching = useIsSearching()
  if (pages <= 1 && !always) return null
  const back = { disabled: disabled || page <= 1, onClick: () => onChange(page - 1) }
  const on = { disabled: disabled || page >= pages, onClick: () => onChange(page + 1) }
  return (
    <nav className="qv-pager" aria-label={`${label}: pages`}>
      {words ? (
        <WordButton {...back}>{words[0]}</WordButton>
      ) : (
        <IconButton icon={<ChevronLeft aria-hidden="true" />} label="Previous page" {...back} />
      )}
      <span aria-live={isSearching ? 'off' : 'polite'}>
        {summary ?? `Page ${page} of ${pages}`}
      </span>
      {words ? (
        <WordButton {...on}>{words[1]}</WordButton>
      ) : (
        <IconButton icon={<ChevronRight aria-hidden="true" />} label="Next page" {...on} />
      )}
    </nav>
  )
}

const WordButton = (props: ButtonProps) => <Button tone="quiet" size="small" {...props} />
