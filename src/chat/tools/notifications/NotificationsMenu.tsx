import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import { MenuMotion } from '../../../kit/motion/index.ts'
import { Button, lazyComponent, Skeleton } from '../../../kit/ui/index.ts'
import type { CardProps } from './NotificationsCard.tsx'

const Card = lazyComponent<CardProps>(
  () => import('./NotificationsCard.tsx'),
  () => (
    <div className="qv-bell-card qv-shape-container">
      <Skeleton />
    </div>
  ),
  (retry) => (
    <div role="alert" className="qv-bell-card qv-shape-container">
      <p>Messages could not be loaded.</p>
      <Button onClick={retry}>Try again</Button>
    </div>
  ),
)

/** The card with the user's messages, which opens below the header. */
export function NotificationsMenu(props: CardProps) {
  useEffect(() => void Card.load(), [])
  return createPortal(
    <>
      <div className="qv-bell-backdrop" data-open={props.isOpen || undefined} />
      <MenuMotion open={props.isOpen} direction="right" className="qv-bell-place">
        <Card {...props} />
      </MenuMotion>
    </>,
    document.body,
  )
}
