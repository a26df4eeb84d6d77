import { useId, type ComponentProps, type ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { AnimatedCollapse, scrollRecordDetailsIntoView } from '../../motion/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { ExpandIcon, RowOpenButton } from './RowOpenButton.tsx'
import { PlainList } from './PlainList.tsx'
import '../appear.css'
import './row.css'

interface RowProps extends Omit<ComponentProps<'li'>, 'title'> {
  /** Displayed before the text: an icon, a picture or a checkbox. */
  startContent?: IconChoice | undefined
  title: ReactNode
  note?: ReactNode
  /**
   * Content at the end of the row, such as a date or an amount. With a mouse, the actions replace
   * it on hover.
   */
  endContent?: ReactNode
  /** Buttons that appear on hover or focus, and are always visible on touch screens. */
  actions?: ReactNode
  onOpen?: (() => void) | undefined
  selected?: boolean
  /** Displayed below the row in its full width: `below={isOpen && <Details />}`. */
  below?: ReactNode
  /**
   * Whether `onOpen` expands and collapses the content below. The title then has the attribute
   * `aria-expanded`.
   */
  isExpandable?: boolean
  /**
   * Whether the content that `onOpen` expands is visible. Only needed if there can also be other
   * content below the row.
   */
  expanded?: boolean
  /**
   * Hides the content of `below` without unmounting it, so that text the user has typed there is
   * kept: `below={<Details />} isCollapsed={!isOpen}`.
   */
  isCollapsed?: boolean | undefined
}

/** An entry of a `List`. */
export function Row(props: RowProps) {
  const {
    startContent,
    title,
    note,
    endContent,
    actions,
    onOpen,
    selected = false,
    below,
    isExpandable = false,
    isCollapsed,
    expanded = Boolean(below) && !isCollapsed,
    className,
    children,
    ...rest
  } = props
  const name = useId()
  const rowContent = (
    <>
      {startContent && renderIcon(startContent)}
      <RowOpenButton
        className="qv-row-words"
        onOpen={onOpen}
        selected={selected}
        expanded={isExpandable ? expanded : undefined}
      >
        <span id={name} className="qv-row-title">
          {title}
          {isExpandable && <ExpandIcon />}
        </span>
        {note && <span className="qv-row-note">{note}</span>}
      </RowOpenButton>
      {endContent && <span className="qv-row-end">{endContent}</span>}
      {actions && (
        <span className="qv-row-actions" role="group" aria-labelledby={name}>
          {actions}
        </span>
      )}
      {children}
    </>
  )
  const isMarkedSelected = selected || undefined
  // Use the same elements even if `below` is still empty. Otherwise, the row would be remounted
  // when content appears there, and lose the focus.
  if ('below' in props)
    return (
      <li {...rest} className={joinClassNames('qv-row-with-below', className)}>
        <div className="qv-row" data-selected={isMarkedSelected}>
          {rowContent}
        </div>
        {isCollapsed === undefined ? (
          below && (
            <div ref={scrollRecordDetailsIntoView} className="qv-row-below">
              {below}
            </div>
          )
        ) : (
          <AnimatedCollapse open={!isCollapsed} keepMounted>
            <div className="qv-row-below">{below}</div>
          </AnimatedCollapse>
        )}
      </li>
    )
  return (
    <li {...rest} className={joinClassNames('qv-row', className)} data-selected={isMarkedSelected}>
      {rowContent}
    </li>
  )
}

export const List = ({ className, ...rest }: ComponentProps<'ul'>) => (
  <PlainList {...rest} className={joinClassNames('qv-list', className)} />
)
