import type { ComponentProps } from 'react'
import { UiIcon, type IconName } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import './notice.css'

export type NoticeTone = 'info' | 'success' | 'warning' | 'error'

interface NoticeProps extends Omit<ComponentProps<'div'>, 'role'> {
  tone?: NoticeTone | undefined
  onRetry?: (() => void) | undefined
  retryLabel?: string | undefined
  retrying?: boolean
  onDismiss?: (() => void) | undefined
  dismissLabel?: string
}

const ICONS: Record<NoticeTone, IconName> = {
  info: 'info',
  success: 'check',
  warning: 'warning',
  error: 'warning',
}

/** What happened, beside what it happened to. Errors are read out at once, the rest in their turn. */
export function Notice({
  tone = 'info',
  onRetry,
  retryLabel = 'Try again',
  retrying = false,
  onDismiss,
  dismissLabel = 'Dismiss',
  className,
  children,
  ...rest
}: NoticeProps) {
  return (
    <div
      {...rest}
      className={classes('qv-notice qv-shape-container', className)}
      data-tone={tone}
      role={tone === 'error' ? 'alert' : 'status'}
    >
      <div className="qv-notice-words">
        <UiIcon name={ICONS[tone]} />
        <div>{children}</div>
      </div>
      {onRetry && (
        <Button tone="quiet" size="small" busy={retrying} onClick={onRetry}>
          {retryLabel}
        </Button>
      )}
      {onDismiss && <IconButton icon="close" label={dismissLabel} onClick={onDismiss} />}
    </div>
  )
}
