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
import { hasModifierKey } from '../../../lib/keys.ts'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { getControlToFocusForKey } from '../../page/focus.ts'
import { Popover } from './Popover.tsx'
import './menu.css'

export interface MenuItem {
  /** The React key. It is only needed if two items can have the same label. */
  id?: string
  label: string
  note?: string | undefined
  icon?: IconChoice | undefined
  onSelect: () => void
  tone?: 'normal' | 'danger'
  disabled?: boolean | undefined
  /** Whether this option is selected, in a menu of options. */
  checked?: boolean | undefined
  /** The `dragHandleProps` of a `useSortableRecord` record, which can be dragged by this item. */
  dragHandleProps?: ComponentProps<'button'> | undefined
}

/**
 * An item of a menu, or a line or heading that separates groups of items. False, null and undefined
 * are ignored.
 */
export type MenuEntry = MenuItem | { heading: string } | 'line' | false | null | undefined

type TriggerProps = Pick<
  ComponentProps<'button'>,
  'ref' | 'onClick' | 'onKeyDown' | 'aria-haspopup' | 'aria-expanded'
>

interface MenuProps {
  /** Name of the menu, and of its button if that has no text. */
  label: string
  /** The items of the menu. A function is called each time the menu opens. */
  items: readonly MenuEntry[] | (() => readonly MenuEntry[])
  align?: 'start' | 'end'
  side?: 'below' | 'above'
  /** Closes the menu on scrolling. For a menu in a row, which can scroll out of view. */
  closesOnScroll?: boolean
  className?: string
  /** Closes the menu when this becomes true, for example while its record is being dragged. */
  shouldClose?: boolean
  /** Whether the selected action is running. */
  busy?: boolean
  /** Whether the selected action removes the record from its list: see `Button`. */
  hidesRow?: boolean
  /** Called with the menu's button, which may have to get the focus back. */
  buttonRef?: ((button: HTMLButtonElement | null) => void) | undefined
  /**
   * Renders the button that opens the menu. By default, it's an icon with three dots. Example:
   * `(props) => <Button {...props}>Sort</Button>`.
   */
  trigger?: (props: TriggerProps) => ReactNode
}

export function Menu({
  label,
  items,
  align = 'end',
  side,
  closesOnScroll = false,
  className,
  shouldClose = false,
  busy = false,
  hidesRow = false,
  buttonRef,
  trigger,
}: MenuProps) {
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [open, setOpen] = useState(false)
  if (open && shouldClose) setOpen(false)
  useCloseOnScroll(open && closesOnScroll, button, setOpen)
  const handleButtonRef = useCallback(
    (next: HTMLButtonElement | null) => {
      setButton(next)
      buttonRef?.(next)
    },
    [buttonRef],
  )
  const triggerProps: TriggerProps = {
    ref: handleButtonRef,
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
        trigger(triggerProps)
      ) : (
        <IconButton
          icon={<Ellipsis />}
          label={label}
          busy={busy}
          hidesRow={hidesRow}
          {...triggerProps}
        />
      )}
      {open && (
        <Popover
          anchor={button}
          align={align}
          side={side}
          className={joinClassNames('qv-menu', className)}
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

/** Closes an open menu when its button scrolls or the window is resized. */
function useCloseOnScroll(
  isEnabled: boolean,
  button: HTMLButtonElement | null,
  setOpen: (isOpen: false) => void,
): void {
  useEffect(() => {
    if (!isEnabled) return undefined
    const controller = new AbortController()
    const { signal } = controller
    const options = { signal, capture: true, passive: true }
    // Only close the menu if the user scrolls. Lists also scroll automatically, while their panel
    // slides in or to bring the button into view, and those scroll events can arrive after the menu
    // has opened.
    let hasUserScrolled = false
    const trackUserScroll = () => {
      hasUserScrolled = true
    }
    // Only close the menu if the scrolled element contains its button. A streaming answer, for
    // example, scrolls the messages, but not the buttons in a panel.
    const handleScroll = ({ target }: Event) => {
      if (hasUserScrolled && target instanceof Node && target.contains(button)) setOpen(false)
    }
    window.addEventListener('wheel', trackUserScroll, options)
    window.addEventListener('touchmove', trackUserScroll, options)
    window.addEventListener('scroll', handleScroll, options)
    // Don't capture this event, because videos in the page fire `resize`, too.
    window.addEventListener('resize', () => setOpen(false), { signal })
    return () => controller.abort()
  }, [isEnabled, button, setOpen])
}

interface MenuListProps {
  label: string
  items: readonly MenuEntry[]
  onClose: () => void
}

function MenuList({ label, items, onClose }: MenuListProps) {
  return (
    <MenuWithKeyboardNavigation label={label} onClose={onClose}>
      {items.map((item, position) => {
        if (!item) return null
        if (item === 'line') return <hr key={position} />
        if ('heading' in item)
          return (
            <p key={position} className="qv-menu-heading">
              {item.heading}
            </p>
          )
        const closeMenuAndSelectItem = () => {
          onClose()
          item.onSelect()
        }
        return (
          <MenuItemButton
            key={item.id ?? item.label}
            item={item}
            onSelect={closeMenuAndSelectItem}
          />
        )
      })}
    </MenuWithKeyboardNavigation>
  )
}

interface MenuWithKeyboardNavigationProps {
  label: string
  onClose: () => void
  children: ReactNode
}

/** Adds the keyboard navigation of a menu to items that aren't a plain list. */
export function MenuWithKeyboardNavigation({
  label,
  onClose,
  children,
}: MenuWithKeyboardNavigationProps) {
  const list = useRef<HTMLDivElement>(null)
  const getEnabledMenuButtons = () =>
    Array.from(list.current?.querySelectorAll<HTMLElement>('button:enabled') ?? [])

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === 'Tab') return onClose()
    if (hasModifierKey(event)) return
    const next =
      getControlToFocusForKey(event.key, getEnabledMenuButtons()) ??
      findControlByFirstLetter(event.key, getEnabledMenuButtons())
    if (!next) return
    event.preventDefault()
    next.focus()
  }

  return (
    <div ref={list} role="menu" tabIndex={-1} aria-label={label} onKeyDown={handleKeyDown}>
      {children}
    </div>
  )
}

function MenuItemButton({ item, onSelect }: { item: MenuItem; onSelect: () => void }) {
  const { label, note, icon, tone, disabled, checked, dragHandleProps } = item
  return (
    <button
      {...dragHandleProps}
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
      {icon && renderIcon(icon)}
      <span>
        {label}
        {note && <small>{note}</small>}
      </span>
      {checked && <Check aria-hidden="true" />}
    </button>
  )
}

/** Returns the next item whose label begins with the typed letter. */
function findControlByFirstLetter(key: string, controls: HTMLElement[]): HTMLElement | undefined {
  if (key.length !== 1 || key === ' ') return undefined
  const at = controls.indexOf(document.activeElement as HTMLElement)
  const orderedControls = [...controls.slice(at + 1), ...controls.slice(0, at + 1)]
  return orderedControls.find((control) =>
    control.textContent.trim().toLowerCase().startsWith(key.toLowerCase()),
  )
}
