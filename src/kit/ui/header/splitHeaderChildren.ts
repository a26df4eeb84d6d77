import {
  Children,
  cloneElement,
  Fragment,
  isValidElement,
  type ReactElement,
  type ReactNode,
} from 'react'
import { HeaderNote } from './HeaderNote.tsx'
import { HelpPopover } from '../help/HelpPopover.tsx'

type Props = Record<string, unknown> & { children?: ReactNode; className?: string }
type Child = ReactElement<Props>

interface Split {
  identity: ReactNode[]
  actions: ReactNode[]
}

const CONTROLS = new Set<unknown>(['button', 'a', 'select', 'input', 'dialog', 'details'])
const CONTAINERS = new Set<unknown>([Fragment, 'div', 'span', 'section'])
const ACTION_GROUPS = /(^|\s)(qv-header-actions|qv-iw-actions|qv-review-actions)(\s|$)/

/**
 * Components that count as actions of a panel's header although none of their props is a handler.
 * Builds shorten function names, so each of them sets its `displayName`.
 */
const CONTROL_COMPONENTS = new Set([
  'IconButton',
  'CopyButton',
  'Menu',
  'PlannerMenu',
  'ContextHelp',
  'ProfileFilesHelp',
  'PlanningHelp',
  'MarketIntelligenceToolbar',
  'AnimatedDisclosure',
])

/** Sorts the children of a header into the panel's name and its actions, for phones. */
export function splitHeaderChildren(children: ReactNode, keyPrefix = 'header'): Split {
  const split: Split = { identity: [], actions: [] }
  flattenChildren(children).forEach((child, position) => {
    if (!isValidElement<Props>(child)) {
      const isBlank = typeof child === 'string' && child.trim() === ''
      if (!isBlank) split.identity.push(child)
      return
    }
    const key = `${keyPrefix}/${child.key ?? position}`
    addToActionsOrIdentity(cloneElement(child, { key }), key, split)
  })
  return split
}

function addToActionsOrIdentity(child: Child, key: string, result: Split) {
  if (isHeaderAction(child)) result.actions.push(child)
  else if (child.type === HeaderNote) return // Phones don't display this note.
  else if (CONTAINERS.has(child.type)) splitContainerChildren(child, key, result)
  else result.identity.push(child)
}

/**
 * Moves the actions within a container to the header's actions. The rest of the content stays in
 * the container.
 */
function splitContainerChildren(container: Child, key: string, result: Split) {
  const inner = splitHeaderChildren(container.props.children, key)
  result.actions.push(...inner.actions)
  if (inner.identity.length > 0)
    result.identity.push(cloneElement(container, undefined, inner.identity))
}

/**
 * Returns whether an element is an action: a control, a group of them, or a component that handles
 * events. Notes that phones display behind a button count, too.
 */
function isHeaderAction({ type, props }: Child): boolean {
  if (type === HelpPopover || (type === HeaderNote && props['isShownOnPhone'])) return true
  if (CONTROLS.has(type) || 'data-qv-panel-controls' in props) return true
  if (ACTION_GROUPS.test(props.className ?? '')) return true
  if (typeof type === 'string' || type === Fragment) return false
  const { displayName } = type as { displayName?: string }
  return CONTROL_COMPONENTS.has(displayName ?? '') || Object.keys(props).some(isEventHandlerName)
}

const isEventHandlerName = (name: string) => /^on[A-Z]/.test(name)

/** Returns all children as a flat list. `Children.toArray` would change their keys. */
function flattenChildren(children: ReactNode): ReactNode[] {
  if (Array.isArray(children)) return children.flatMap(flattenChildren)
  return Children.count(children) === 0 || typeof children === 'boolean' ? [] : [children]
}
