/*
 * Chooses the component for a card segment by its kind and connects it to the chat host, which
 * opens the panels. The document review and video cards get their click handlers from here and
 * don't know the host. `EmailInboxButton` asks for the host itself, so it needs only an icon and a
 * run ID.
 */
import { emitResourceChanged } from '../../../../kit/context/index.ts'
import type { IconName } from '../../../../kit/icons/index.ts'
import { Button } from '../../../../kit/ui/index.ts'
import { useChatHost } from '../../../useChatState.tsx'
import { EmailFormExportResults } from '../export/EmailFormExportResults.tsx'
import type { CardSegment } from '../text/cards.ts'
import { DocumentReviewCardButton } from './DocumentReviewCardButton.tsx'
import { VideoFileCard } from './VideoFileCard.tsx'
import './cards.css'

/**
 * Displays the card that replaces a placeholder in an answer, for example for a document review or
 * a video.
 */
export function MessageCard({ card }: { card: Exclude<CardSegment, { kind: 'md' }> }) {
  const host = useChatHost()
  // There is no default case. Text segments (`md`) are excluded by the prop type, and a new kind
  // of card needs its own case here.
  switch (card.kind) {
    case 'card': {
      const { reviewId } = card
      const openDocumentReview = () => host.open('document_review', { reviewId })
      return <DocumentReviewCardButton reviewId={reviewId} onClick={openDocumentReview} />
    }
    case 'email_triage':
      return <EmailInboxButton icon="view" runUuid={card.runUuid} />
    case 'email_export':
      return <EmailFormExportResults uuid={card.runUuid} />
    case 'video_file': {
      const openFilesPanel = () => {
        // The change of `files` is announced before the panel is opened.
        emitResourceChanged(['files'])
        host.open('files', { origin: 'outputs' })
      }
      return <VideoFileCard fileId={card.fileId} onOpenFiles={openFilesPanel} />
    }
  }
}

export function EmailInboxButton({ icon, runUuid }: { icon: IconName; runUuid: string }) {
  const host = useChatHost()
  return (
    <Button
      icon={icon}
      className="qv-email-open-button"
      data-qv-shape-preserve=""
      onClick={() => host.open('email_inbox', { runUuid })}
    >
      <span className="qv-email-open-label">Open Email Inbox</span>
    </Button>
  )
}
