import { useId, type ComponentProps, type ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { AnimatedCollapse, showBelow } from '../../motion/index.ts'
import { classes } from '../classes.ts'
import { FoldMark, Opener } from './Opener.tsx'
import { PlainList } from './PlainList.tsx'
import '../appear.css'
import './row.css'

interface RowProps extends Omit<ComponentProps<'li'>, 'title'> {
  /** Before the words: an icon, a picture, a box to tick. */
  lead?: IconChoice | undefined
  title: ReactNode
  note?: ReactNode
  /** At the end, where the actions come to stand: a date, an amount. */
  end?: ReactNode
  /** Buttons that appear at the pointer or the focus, and stay on touch. */
  actions?: ReactNode
  onOpen?: (() => void) | undefined
  selected?: boolean
  /** Stands under the row, in its full width: `below={isOpen && <Details />}`. */
  below?: ReactNode
  /** `onOpen` shows and hides what stands below; the title tells whether it is there. */
  unfolds?: boolean
  /** The same where other things stand below too. */
  expanded?: boolean
  /** Hides what stands below and keeps what was typed there: `below={<Details />} folded={!isOpen}`. */
  folded?: boolean | undefined
}

/** One entry of a `List`. */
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
  // Also while nothing stands there: else what has the focus would be lost when that comes.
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
