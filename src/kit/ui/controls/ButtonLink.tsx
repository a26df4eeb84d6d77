import type { ComponentProps } from 'react'
import { isSafeLinkHref, isWebAddress } from '../../../lib/urls.ts'
import { renderIcon } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import type { ButtonProps } from './Button.tsx'
import { joinAdjacentTexts } from './joinAdjacentTexts.ts'
import './button.css'

interface ButtonLinkProps
  extends Omit<ComponentProps<'a'>, 'href'>, Pick<ButtonProps, 'tone' | 'size' | 'icon'> {
  href: string | null | undefined
}

/**
 * A link that looks like a button, for downloads and other pages. Other websites open in a new tab.
 * Without a safe address, nothing is rendered.
 */
export function ButtonLink({
  tone = 'secondary',
  size = 'normal',
  icon,
  className,
  href,
  children,
  ...rest
}: ButtonLinkProps) {
  if (!isSafeLinkHref(href)) return null
  const isExternal = isWebAddress(href) && rest.download === undefined
  return (
    <a
      {...(isExternal && { target: '_blank', rel: 'noopener noreferrer' })}
      {...rest}
      href={href}
      className={joinClassNames('qv-button qv-shape-button', className)}
      data-tone={tone}
      data-size={size}
    >
      {icon && renderIcon(icon)}
      {joinAdjacentTexts(children)}
    </a>
  )
}
