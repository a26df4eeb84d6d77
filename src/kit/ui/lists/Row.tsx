import type { ComponentProps, ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { Opener } from './Opener.tsx'
import { PlainList } from './PlainList.tsx'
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
}

/** One entry of a `List`. */
export function Row({
  lead,
  title,
  note,
  end,
  actions,
  onOpen,
  selected = false,
  className,
  children,
  ...rest
}: RowProps) {
  return (
    <li {...rest} className={classes('qv-row', className)} data-selected={selected || undefined}>
      {lead && drawIcon(lead)}
      <Opener className="qv-row-words" onOpen={onOpen} selected={selected}>
        <span className="qv-row-title">{title}</span>
        {note && <span className="qv-row-note">{note}</span>}
      </Opener>
      {end && <span className="qv-row-end">{end}</span>}
      {actions && <span className="qv-row-actions">{actions}</span>}
      {children}
    </li>
  )
}

export const List = ({ className, ...rest }: ComponentProps<'ul'>) => (
  <PlainList {...rest} className={classes('qv-list', className)} />
)
