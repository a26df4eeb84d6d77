import { useEffect, useEffectEvent, useRef, useState, type ComponentProps } from 'react'
import type { NoticeTone } from '../../data/toasts.ts'
import { UiIcon, type IconName } from '../../icons/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { Button } from '../controls/Button.tsx'
import { IconButton } from '../controls/IconButton.tsx'
import './notice.css'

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

/** Delay until screen readers have detected a new live region. */
const LIVE_REGION_DELAY_MS = 100

const FOCUSED_OR_ACTIVE = ':active, :focus-within'

/**
 * A message that is displayed next to the content that it is about. Screen readers announce errors
 * immediately. For all other messages, they finish the current announcement first.
 */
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
  const [isRepeated, setRepeated] = useState(false)
  const textRef = useRef<HTMLDivElement>(null)
  // Renders a success message a second time, because screen readers usually ignore text that is
  // already in a new live region.
  const announceAgain = useEffectEvent(() => {
    const notice = textRef.current?.parentElement
    if (tone !== 'success' || !notice) return
    // Don't repeat the text of a toast, because its live region already existed. If a button in the
    // message has the focus, the user already knows the text.
    const isAnnounced = notice.closest('[aria-live]') || notice.matches(FOCUSED_OR_ACTIVE)
    if (!isAnnounced) setRepeated(true)
  })
  useEffect(() => {
    const timer = setTimeout(() => announceAgain(), LIVE_REGION_DELAY_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <div
      {...rest}
      className={joinClassNames('qv-notice qv-shape-container', className)}
      data-tone={tone}
      role={tone === 'error' ? 'alert' : 'status'}
    >
      <div ref={textRef} className="qv-notice-words">
        <UiIcon name={ICONS[tone]} />
        <div key={String(isRepeated)}>{children}</div>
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
