import { useLayoutEffect, useRef, useState, type ComponentProps } from 'react'
import { moveHeight } from './height.ts'
import { showOpened } from './showOpened.ts'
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
  const [closed, setClosed] = useState(!open)
  if (open && closed) setClosed(false)

  const shown = useRef(open)
  useLayoutEffect(() => {
    const block = element.current
    if (!block || shown.current === open) return
    shown.current = open
    block.hidden = false
    moveHeight(
      block,
      open,
      () => 0,
      () => {
        // Hide it in the same frame, because React removes the children a little later.
        block.hidden = !open
        setClosed(!open)
      },
    )
    if (open) showOpened(block)
  }, [open])

  return (
    <div
      {...rest}
      ref={element}
      data-qv-collapse=""
      aria-hidden={open ? undefined : true}
      inert={!open}
      hidden={closed}
    >
      {closed && !keepMounted ? null : children}
    </div>
  )
}
