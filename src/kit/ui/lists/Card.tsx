import { useId, type ComponentProps, type ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { RowOpenButton } from './RowOpenButton.tsx'
import { PlainList } from './PlainList.tsx'
import './card.css'

interface CardProps extends Omit<ComponentProps<'li'>, 'title'> {
  /** Fills the top of the card: an image or a video. */
  picture?: ReactNode
  /** Displayed before the title: an icon or a checkbox. */
  startContent?: IconChoice | undefined
  title: ReactNode
  note?: ReactNode
  /** Displayed after the title: a badge or an amount. */
  endContent?: ReactNode
  /** Buttons below the content. */
  actions?: ReactNode
  onOpen?: (() => void) | undefined
  /**
   * Accessible name if the title alone doesn't say what a click does: "Watch Choosing your AI
   * model, 3:30".
   */
  openLabel?: string | undefined
  selected?: boolean
  /** Whether this option is selected, if several can be selected at once. */
  pressed?: boolean | undefined
}

/** An entry with more content than fits into a row. Its parent is `Cards`. */
export function Card(props: CardProps) {
  const {
    picture,
    startContent,
    title,
    note,
    endContent,
    actions,
    onOpen,
    openLabel,
    selected = false,
    pressed,
    className,
    children,
    ...rest
  } = props
  const name = useId()
  return (
    <li
      {...rest}
      className={joinClassNames('qv-card qv-shape-container', className)}
      data-selected={selected || undefined}
      data-pressed={pressed || undefined}
    >
      {picture && <div className="qv-card-picture">{picture}</div>}
      <header>
        {startContent && renderIcon(startContent)}
        <h3 id={name}>
          <RowOpenButton onOpen={onOpen} label={openLabel} selected={selected} pressed={pressed}>
            {title}
          </RowOpenButton>
        </h3>
        {endContent}
      </header>
      {note && <p className="qv-card-note">{note}</p>}
      {children}
      {actions && (
        <footer role="group" aria-labelledby={name}>
          {actions}
        </footer>
      )}
    </li>
  )
}

interface CardsProps extends ComponentProps<'ul'> {
  /** The minimum width of a card. As many cards as fit are next to each other. */
  size?: 'small' | 'medium' | 'wide'
}

export const Cards = ({ size = 'medium', className, ...rest }: CardsProps) => (
  <PlainList {...rest} className={joinClassNames('qv-cards', className)} data-size={size} />
)
