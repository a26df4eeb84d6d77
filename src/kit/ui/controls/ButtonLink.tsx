import type { ComponentProps } from 'react'
import { drawIcon } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import type { ButtonProps } from './Button.tsx'
import './button.css'

type ButtonLinkProps = ComponentProps<'a'> & Pick<ButtonProps, 'tone' | 'size' | 'icon'>

/** A link that looks like a button: for downloads and other places to go. */
export function ButtonLink({
  tone = 'secondary',
  size = 'normal',
  icon,
  className,
  children,
  ...rest
}: ButtonLinkProps) {
  return (
    <a
      {...rest}
      className={classes('qv-button qv-shape-button', className)}
      data-tone={tone}
      data-size={size}
    >
      {icon && drawIcon(icon)}
      {children}
    </a>
  )
}
