import {
  useLayoutEffect,
  useRef,
  type ComponentProps,
  type ElementType,
  type RefObject,
} from 'react'
import { useIsPhone } from '../viewport.ts'
import { splitHeaderChildren } from './splitHeaderChildren.ts'
import './panel-header.css'

interface PanelHeaderProps extends ComponentProps<'header'> {
  as?: ElementType
}

/**
 * A panel's header. Wide screens show the panel's own markup; on phones the same markup is sorted
 * into what names the panel and what acts on it, which share a line.
 */
export function PanelHeader({ as: Element = 'header', children, ...rest }: PanelHeaderProps) {
  const phone = useIsPhone()
  if (!phone) return <Element {...rest}>{children}</Element>
  return (
    <PhoneHeader as={Element} {...rest}>
      {children}
    </PhoneHeader>
  )
}

function PhoneHeader({ as: Element = 'header', children, ...rest }: PanelHeaderProps) {
  const header = useRef<HTMLElement>(null)
  useCompactWhenFull(header)
  const { identity, actions } = splitHeaderChildren(children)
  return (
    <Element {...rest} ref={header} data-qv-phone-header="true">
      <div className="qv-phone-header-identity">{identity}</div>
      <div className="qv-phone-header-actions">{actions}</div>
    </Element>
  )
}

/** Where title and actions don't fit beside each other, buttons lose their words and the title breaks. */
function useCompactWhenFull(header: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const element = header.current
    if (!element) return undefined
    const measure = () => {
      // Only with all words in place do the actions show whether they have to go below the title.
      element.removeAttribute('data-qv-header-compact')
      const [identity, actions] = element.querySelectorAll<HTMLElement>(':scope > div')
      if (identity && actions && actions.offsetTop > identity.offsetTop + identity.offsetHeight / 2)
        element.setAttribute('data-qv-header-compact', 'true')
    }
    measure()
    let width = element.offsetWidth
    const resized = new ResizeObserver(() => {
      if (element.offsetWidth === width) return
      width = element.offsetWidth
      measure()
    })
    resized.observe(element)
    // Not all that changes in there comes from above: a title may load by itself.
    const changed = new MutationObserver(measure)
    changed.observe(element, { childList: true, characterData: true, subtree: true })
    void document.fonts.ready.then(() => element.isConnected && measure())
    return () => {
      resized.disconnect()
      changed.disconnect()
    }
  }, [header])
}
