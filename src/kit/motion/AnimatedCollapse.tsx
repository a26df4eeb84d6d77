import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { animateHeight } from './height.ts'
import { scrollOpenedElementIntoView } from './scrollOpenedElementIntoView.ts'
import './collapse.css'

interface AnimatedCollapseProps extends ComponentProps<'div'> {
  open: boolean
  /** Keeps the children mounted while collapsed, including the user's input. */
  keepMounted?: boolean
}

export function AnimatedCollapse({
  open,
  keepMounted = false,
  children,
  ...rest
}: AnimatedCollapseProps) {
  const element = useRef<HTMLDivElement>(null)
  const [isClosed, setClosed] = useState(!open)
  if (open && isClosed) setClosed(false)

  const lastOpen = useRef(open)
  useLayoutEffect(() => {
    const block = element.current
    if (!block || lastOpen.current === open) return
    lastOpen.current = open
    block.hidden = false
    animateHeight(
      block,
      open,
      () => 0,
      () => {
        // Hide the content as soon as the animation ends, because React removes the children a
        // little later.
        block.hidden = !open
        setClosed(!open)
      },
    )
    if (open) scrollOpenedElementIntoView(block)
  }, [open])

  return (
    <div
      {...rest}
      ref={element}
      data-qv-collapse=""
      aria-hidden={open ? undefined : true}
      inert={!open}
      hidden={isClosed}
    >
      {isClosed && !keepMounted ? null : children}
    </div>
  )
}
