import type { ComponentProps, ElementType } from 'react'

interface PanelHeaderProps extends ComponentProps<'header'> {
  as?: ElementType
}

export function PanelHeader({ as: Element = 'header', ...rest }: PanelHeaderProps) {
  return <Element {...rest} />
}
