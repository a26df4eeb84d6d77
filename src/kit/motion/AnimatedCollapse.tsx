import type { ComponentProps } from 'react'

interface AnimatedCollapseProps extends ComponentProps<'div'> {
  open: boolean
  /** Keeps the children while closed, with what the user typed in them. */
  keepMounted?: boolean
}

export function AnimatedCollapse({ open, keepMounted, children, ...rest }: AnimatedCollapseProps) {
  return (
    <div
      {...rest}
      data-qv-collapse=""
      aria-hidden={!open || undefined}
      inert={!open}
      hidden={!open}
    >
      {open || keepMounted ? children : null}
    </div>
  )
}
