import { useId, type ComponentProps, type ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { Opener } from './Opener.tsx'
import { PlainList } from './PlainList.tsx'
import './card.css'

interface CardProps extends Omit<ComponentProps<'li'>, 'title'> {
  /** Fills the card's top: an image, a video. */
  picture?: ReactNode
  /** Before the title: an icon, a box to tick. */
  lead?: IconChoice | undefined
  title: ReactNode
  note?: ReactNode
  /** After the title: a badge, an amount. */
  end?: ReactNode
  /** Buttons below the content. */
  actions?: ReactNode
  onOpen?: (() => void) | undefined
  /** "Watch Choosing your AI model, 3:30": where the title alone doesn't say what a press does. */
  openLabel?: string | undefined
  selected?: boolean
  /** For choices of which several can hold at once: whether this one does. */
  pressed?: boolean | undefined
}

/** One thing with more to say than a row holds; stands in `Cards`. */
export function Card(props: CardProps) {
  const {
    picture,
    lead,
    title,
    note,
    end,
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
      className={classes('qv-card qv-shape-container', className)}
      data-selected={selected || undefined}
      data-pressed={pressed || undefined}
    >
      {picture && <div className="qv-card-picture">{picture}</div>}
      <header>
        {lead && drawIcon(lead)}
        <h3 id={name}>
          <Opener onOpen={onOpen} label={openLabel} selected={selected} pressed={pressed}>
            {title}
          </Opener>
        </h3>
        {end}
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
  /** The least width of a card: as many stand beside each other as fit. */
  size?: 'small' | 'medium' | 'wide'
}

export const Cards = ({ size = 'medium', className, ...rest }: CardsProps) => (
  <PlainList {...rest} className={classes('qv-cards', className)} data-size={size} />
)
