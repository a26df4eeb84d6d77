import {
  useLayoutEffect,
  useRef,
  type ComponentProps,
  type ElementType,
  type ReactNode,
  type RefObject,
} from 'react'
import { useIsPhone } from '../../page/viewport.ts'
import { splitHeaderChildren } from './splitHeaderChildren.ts'
import './panel-header.css'

interface PanelHeaderProps extends ComponentProps<'header'> {
  as?: ElementType
}

/**
 * A panel's header. On phones, its content is sorted into the panel's name and its actions, and
 * buttons lose their text if they don't fit.
 */
export function PanelHeader({ as: Element = 'header', children, ...rest }: PanelHeaderProps) {
  const phone = useIsPhone()
  if (!phone) return <Element {...rest}>{children}</Element>
  return (
    <PhonePanelHeader as={Element} {...rest}>
      {children}
    </PhonePanelHeader>
  )
}

function PhonePanelHeader({ as: Element = 'header', children, ...rest }: PanelHeaderProps) {
  const header = useRef<HTMLElement>(null)
  const actionsBlock = useRef<HTMLDivElement>(null)
  useCompactHeaderOnOverflow(header, actionsBlock, children)
  const { identity, actions } = splitHeaderChildren(children)
  return (
    <Element {...rest} ref={header} data-qv-phone-header="true">
      <div className="qv-phone-header-identity">{identity}</div>
      <div ref={actionsBlock} className="qv-phone-header-actions">
        {actions}
      </div>
    </Element>
  )
}

type Box = RefObject<HTMLElement | null>

function useCompactHeaderOnOverflow(header: Box, actions: Box, children: ReactNode) {
  useLayoutEffect(() => {
    const element = header.current
    if (!element) return undefined
    const compactHeaderIfOverflowing = () => {
      const { paddingLeft, paddingRight } = getComputedStyle(element)
      const available =
        element.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
      // Show the text of the buttons before measuring how much space they need.
      element.removeAttribute('data-qv-header-compact')
      if ((actions.current?.scrollWidth ?? 0) > available + 1)
        element.setAttribute('data-qv-header-compact', 'true')
    }
    compactHeaderIfOverflowing()
    let width = element.offsetWidth
    const watcher = new ResizeObserver(() => {
      if (element.offsetWidth === width) return
      width = element.offsetWidth
      compactHeaderIfOverflowing()
    })
    watcher.observe(element)
    void document.fonts.ready.then(() => {
      if (element.isConnected) compactHeaderIfOverflowing()
    })
    return () => watcher.disconnect()
  }, [header, actions, children])
}
