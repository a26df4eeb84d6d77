import { useId, type ComponentProps, type ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { AnimatedCollapse, showBelow } from '../../motion/index.ts'
import { classes } from '../classes.ts'
import { FoldMark, Opener } from './Opener.tsx'
import { PlainList } from './PlainList.tsx'
import '../appear.css'
import './row.css'

interface RowProps extends Omit<ComponentProps<'li'>, 'title'> {
  /** Displayed before the text: an icon, a picture or a checkbox. */
  lead?: IconChoice | undefined
  title: ReactNode
  note?: ReactNode
  /** Displayed at the end, where the actions appear: a date or an amount. */
  end?: ReactNode
  /** Buttons that appear on hover or focus, and are always visible on touch screens. */
  actions?: ReactNode
  onOpen?: (() => void) | undefined
  selected?: boolean
  /** Displayed below the row in its full width: `below={isOpen && <Details />}`. */
  below?: ReactNode
  /** `onOpen` expands and collapses the content below. The title has its `aria-expanded`. */
  unfolds?: boolean
  /** Whether that content is expanded, if there is also other content below. */
  expanded?: boolean
  /** Collapses the content below and keeps its input: `below={<Details />} folded={!isOpen}`. */
  folded?: boolean | undefined
}

/** An entry of a `List`. */
export function Row(props: RowProps) {
  const {
    lead,
    title,
    note,
    end,
    actions,
    onOpen,
    selected = false,
    below,
    unfolds = false,
    folded,
    expanded = Boolean(below) && !folded,
    className,
    children,
    ...rest
  } = props
  const name = useId()
  const line = (
    <>
      {lead && drawIcon(lead)}
      <Opener
        className="qv-row-words"
        onOpen={onOpen}
        selected={selected}
        expanded={unfolds ? expanded : undefined}
      >
        <span id={name} className="qv-row-title">
          {title}
          {unfolds && <FoldMark />}
        </span>
        {note && <span className="qv-row-note">{note}</span>}
      </Opener>
      {end && <span className="qv-row-end">{end}</span>}
      {actions && (
        <span className="qv-row-actions" role="group" aria-labelledby={name}>
          {actions}
        </span>
      )}
      {children}
    </>
  )
  const mark = selected || undefined
  // Use these elements even if there is nothing below yet. Otherwise, the row would be remounted
  // when that appears, and lose the focus.
  if ('below' in props)
    return (
      <li {...rest} className={classes('qv-row-with-below', className)}>
        <div className="qv-row" data-selected={mark}>
          {line}
        </div>
        {folded === undefined ? (
          below && (
            <div ref={showBelow} className="qv-row-below">
              {below}
            </div>
          )
        ) : (
          <AnimatedCollapse open={!folded} keepMounted>
            <div className="qv-row-below">{below}</div>
          </AnimatedCollapse>
        )}
      </li>
    )
  return (
    <li {...rest} className={classes('qv-row', className)} data-selected={mark}>
      {line}
    </li>
  )
}

export const List = ({ className, ...rest }: ComponentProps<'ul'>) => (
  <PlainList {...rest} className={classes('qv-list', className)} />
)
