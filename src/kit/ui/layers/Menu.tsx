import { Check, Ellipsis } from 'lucide-react'
import {
  useCallback,
  useEffect,
  useRef,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type ReactNode,
} from 'react'
import { isShortcut } from '../../../lib/keys.ts'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { moveWithArrows } from '../../page/focus.ts'
import { Popover } from './Popover.tsx'
import './menu.css'

export interface MenuItem {
  /** Only where two items may have the same label. */
  id?: string
  label: string
  note?: string | undefined
  icon?: IconChoice | undefined
  onSelect: () => void
  tone?: 'normal' | 'danger'
  disabled?: boolean | undefined
  /** Whether it is the chosen one, in a menu of choices. */
  checked?: boolean | undefined
  /** The `grip` of a `useSorted` record, which is dragged by this item. */
  grip?: ComponentProps<'button'> | undefined
}

/** A line or a heading parts groups; what is false or null isn't there. */
export type MenuEntry = MenuItem | { heading: string } | 'line' | false | null | undefined

type Trigger = Pick<
  ComponentProps<'button'>,
  'ref' | 'onClick' | 'onKeyDown' | 'aria-haspopup' | 'aria-expanded'
>

interface MenuProps {
  /** Names the menu, and its button where that has no words of its own. */
  label: string
  /** A function is asked each time the menu opens. */
  items: readonly MenuEntry[] | (() => readonly MenuEntry[])
  align?: 'start' | 'end'
  side?: 'below' | 'above'
  /** For one that hangs from a row of a list, which the user may scroll out of view. */
  closesOnScroll?: boolean
  className?: string
  /** Closes it as soon as this is true, for example while its record is dragged. */
  givesWay?: boolean
  /** What was chosen is being done. */
  busy?: boolean
  /** That takes the record out of the list: see `Button`. */
  leaves?: boolean
  /** Hears of its button, which may have to get the focus back. */
  onButton?: ((button: HTMLButtonElement | null) => void) | undefined
  /** Another button than the three dots: `(props) => <Button {...props}>Sort</Button>`. */
  trigger?: (props: Trigger) => ReactNode
}

export function Menu({
  label,
  items,
  align = 'end',
  side,
  closesOnScroll = false,
  className,
  givesWay = false,
  busy = false,
  leaves = false,
  onButton,
  trigger,
}: MenuProps) {
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [open, setOpen] = useState(false)
  if (open && givesWay) setOpen(false)
  useEffect(() => {
    if (!open || !closesOnScroll) return undefined
    const controller = new AbortController()
    const { signal } = controller
    const options = { signal, capture: true, passive: true }
    // Lists also scroll by themselves: while their panel slides in, or to bring the button into
    // view, and the news of that comes after the press.
    let isMoved = false
    const onMove = () => {
      isMoved = true
    }
    // An answer that is growing scrolls the messages, which is no reason.
    const onScroll = ({ target }: Event) => {
      if (isMoved && target instanceof Node && target.contains(button)) setOpen(false)
    }
    window.addEventListener('wheel', onMove, options)
    window.addEventListener('touchmove', onMove, options)
    window.addEventListener('scroll', onScroll, options)
    window.addEventListener('resize', () => setOpen(false), { signal })
    return () => controller.abort()
  }, [open, closesOnScroll, button])
  const hold = useCallback(
    (next: HTMLButtonElement | null) => {
      setButton(next)
      onButton?.(next)
    },
    [onButton],
  )
  const props: Trigger = {
    ref: hold,
    'aria-haspopup': 'menu',
    'aria-expanded': open,
    onClick: () => setOpen(!open),
    onKeyDown(event) {
      if (open || (event.key !== 'ArrowDown' && event.key !== 'ArrowUp')) return
      event.preventDefault()
      setOpen(true)
    },
  }
  return (
    <>
      {trigger ? (
        trigger(props)
      ) : (
        <IconButton icon={<Ellipsis />} label={label} busy={busy} leaves={leaves} {...props} />
      )}
      {open && (
        <Popover
          anchor={button}
          align={align}
          side={side}
          className={classes('qv-menu', className)}
          onClose={() => setOpen(false)}
        >
          <MenuList
            label={label}
            items={typeof items === 'function' ? items() : items}
            onClose={() => setOpen(false)}
          />
        </Popover>
      )}
    </>
  )
}
Menu.displayName = 'Menu'

interface MenuListProps {
  label: string
  items: readonly MenuEntry[]
  onClose: () => void
}

function MenuList({ label, items, onClose }: MenuListProps) {
  return (
    <MenuBox label={label} onClose={onClose}>
      {items.map((item, position) => {
        if (!item) return null
        if (item === 'line') return <hr key={position} />
        if ('heading' in item)
          return (
            <p key={position} className="qv-menu-heading">
              {item.heading}
            </p>
          )
        const select = () => {
          onClose()
          item.onSelect()
        }
        return <MenuButton key={item.id ?? item.label} item={item} onSelect={select} />
      })}
    </MenuBox>
  )
}

interface MenuBoxProps {
  label: string
  onClose: () => void
  children: ReactNode
}

/** The keys of a menu, for one whose items aren't a plain list. */
export function MenuBox({ label, onClose, children }: MenuBoxProps) {
  const list = useRef<HTMLDivElement>(null)
  const controls = () =>
    Array.from(list.current?.querySelectorAll<HTMLElement>('button:enabled') ?? [])

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Tab') return onClose()
    if (isShortcut(event)) return
    const next = moveWithArrows(event.key, controls()) ?? beginningWith(event.key, controls())
    if (!next) return
    event.preventDefault()
    next.focus()
  }

  return (
    <div ref={list} role="menu" tabIndex={-1} aria-label={label} onKeyDown={onKeyDown}>
      {children}
    </div>
  )
}

function MenuButton({ item, onSelect }: { item: MenuItem; onSelect: () => void }) {
  const { label, note, icon, tone, disabled, checked, grip } = item
  return (
    <button
      {...grip}
      type="button"
      className="qv-menu-item"
      role={checked === undefined ? 'menuitem' : 'menuitemradio'}
      aria-checked={checked}
      tabIndex={-1}
      data-tone={tone}
      disabled={disabled}
      data-qv-focus-first={checked || undefined}
      onClick={onSelect}
    >
      {icon && drawIcon(icon)}
      <span>
        {label}
        {note && <small>{note}</small>}
      </span>
      {checked && <Check aria-hidden="true" />}
    </button>
  )
}

/** The next one whose label begins with the typed letter. */
function beginningWith(key: string, controls: HTMLElement[]): HTMLElement | undefined {
  if (key.length !== 1 || key === ' ') return undefined
  const at = controls.indexOf(document.activeElement as HTMLElement)
  const inTurn = [...controls.slice(at + 1), ...controls.slice(0, at + 1)]
  return inTurn.find((control) =>
    control.textContent.trim().toLowerCase().startsWith(key.toLowerCase()),
  )
}
