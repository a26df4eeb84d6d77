import type { ComponentProps, ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import type { Tone } from '../controls/Badge.tsx'
import { PlainList } from './PlainList.tsx'
import './stat.css'

interface StatisticCardProps {
  label: string
  value: ReactNode
  note?: ReactNode
  icon?: IconChoice | undefined
  tone?: Tone | undefined
  /**
   * Called when the user clicks the number, to display the records that it counts. Without this
   * function, the number isn't a button.
   */
  onOpen?: (() => void) | undefined
  /** Whether the counted records are currently displayed. */
  selected?: boolean | undefined
}

/** A number with its label, such as a total above a list. Its parent has to be `StatisticCards`. */
export function StatisticCard({
  label,
  value,
  note,
  icon,
  tone,
  onOpen,
  selected,
}: StatisticCardProps) {
  const statisticContent = (
    <>
      <span className="qv-stat-label">
        {icon && renderIcon(icon)}
        {label}
      </span>
      <strong>{value}</strong>
      {note && <small>{note}</small>}
    </>
  )
  return (
    <li className="qv-stat" data-tone={tone} data-zero={value === 0 || value === '0' || undefined}>
      {onOpen ? (
        <button type="button" aria-pressed={selected ?? false} onClick={onOpen}>
          {statisticContent}
        </button>
      ) : (
        <div className="qv-shape-button">{statisticContent}</div>
      )}
    </li>
  )
}

interface StatisticCardsProps extends ComponentProps<'ul'> {
  /** Whether the numbers are a line of text instead of tiles, to leave room for the list below. */
  isCompact?: boolean
  /** Whether the numbers are still loading. Empty tiles then reserve the space. */
  isLoading?: boolean
}

export const StatisticCards = ({
  isCompact = false,
  isLoading = false,
  className,
  ...rest
}: StatisticCardsProps) => (
  <PlainList
    {...rest}
    className={joinClassNames('qv-stats', isCompact && 'qv-stats-low', className)}
    aria-hidden={isLoading || undefined}
    inert={isLoading}
  />
)
