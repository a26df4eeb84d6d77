/*
 * Renders mailings as cards with a preview link and buttons that prefill the chat. The list
 * component keeps the label and the array for itself and spreads its remaining props onto the
 * cards. The array passes through an incremental rendering hook, whose result feeds both the cards
 * and the element at the end of the list. An edit request is offered only if the caller marks the
 * mailings as drafts.
 */
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { Button, ButtonLink, Cards, DetailList, LoadMoreAtListEnd } from '../../../kit/ui/index.ts'
import {
  formatProgramDateTime,
  ProgramStatusBadge,
  PublicationCard,
} from '../../../publishing/index.ts'
import { isNewsletterScheduled, getNewsletterTitle, type Mailing } from '../newsletters.ts'
import { getWorkAccessButtonProps, type NewsletterViewProps } from './desk.ts'

interface MailingCardsProps extends Pick<NewsletterViewProps, 'prefillChatInput' | 'canWork'> {
  label: string
  mailings: readonly Mailing[]
  /** Whether these newsletters are drafts, which can still be edited. */
  areDrafts?: boolean
}

/**
 * `card` holds `areDrafts`, `prefillChatInput` and `canWork`. If `areDrafts` is left out, it
 * reaches the card as undefined, and the default there turns it into false.
 */
export function NewsletterMailingCards({ label, mailings, ...card }: MailingCardsProps) {
  const renderedMailings = useIncrementallyRenderedList(mailings, label)
  return (
    <>
      <Cards size="wide" className="qv-newsletters-mailings" aria-label={label}>
        {renderedMailings.items.map((mailing) => (
          <NewsletterMailingCard key={mailing.id} mailing={mailing} {...card} />
        ))}
      </Cards>
      <LoadMoreAtListEnd list={renderedMailings} />
    </>
  )
}

/**
 * Derived from the list's props, so a prop added there is also accepted by the card and arrives
 * through the spread. Props meant for the list alone must be omitted here and taken out before the
 * spread.
 */
type MailingCardProps = Omit<MailingCardsProps, 'label' | 'mailings'> & { mailing: Mailing }

function NewsletterMailingCard({
  mailing,
  areDrafts = false,
  prefillChatInput,
  canWork,
}: MailingCardProps) {
  // Subject and preview may be empty, in which case their paragraphs aren't rendered. The ID goes
  // into the chat requests so that a campaign stays identifiable when titles repeat.
  const { id, subject_line: subject, preview_text: preview, archive_url: archive } = mailing
  const title = getNewsletterTitle(mailing)
  return (
    <PublicationCard
      title={title}
      endContent={<ProgramStatusBadge status={mailing.status} />}
      actions={
        <>
          <ButtonLink size="small" tone="quiet" icon="external" href={archive}>
            Preview
          </ButtonLink>
          <Button
            size="small"
            tone="quiet"
            onClick={() =>
              prefillChatInput(
                `Review Mailchimp campaign ${id} (${title}) and tell me what needs attention before I use or reuse it.`,
              )
            }
          >
            Ask Quorvin
          </Button>
          {areDrafts && (
            <Button
              size="small"
              {...getWorkAccessButtonProps(canWork)}
              onClick={() =>
                prefillChatInput(
                  `Continue editing the Mailchimp draft campaign ${id} (${title}). Show me the current subject, preview text, audience, and next safe steps before making changes.`,
                )
              }
            >
              Continue in chat
            </Button>
          )}
        </>
      }
    >
      {subject && <p>Subject: {subject}</p>}
      {preview && <p>{preview}</p>}
      <p>
        {mailing.list_name || 'Mailchimp audience'} · {mailing.type || 'regular'}
      </p>
      <DetailList
        details={[
          ['Created', formatProgramDateTime(mailing.create_time)],
          [
            isNewsletterScheduled(mailing) ? 'Scheduled' : 'Sent',
            formatProgramDateTime(mailing.send_time),
          ],
        ]}
      />
    </PublicationCard>
  )
}
