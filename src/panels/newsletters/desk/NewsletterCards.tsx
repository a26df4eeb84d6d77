/*
 * Renders a list of newsletters as cards that can be previewed or handed to the chat. The list
 * component passes its array through an incremental rendering hook and draws a card for each item
 * the hook returns. The buttons change nothing at Mailchimp themselves: they only put a request
 * into the chat input, naming the campaign by ID and title. Drafts get an additional button that
 * requires Work access.
 */
import { useIncrementallyRenderedList } from '../../../kit/data/index.ts'
import { Button, ButtonLink, Cards, DetailList, LoadMoreAtListEnd } from '../../../kit/ui/index.ts'
import {
  formatProgramDateTime,
  ProgramStatusBadge,
  PublicationCard,
} from '../../../publishing/index.ts'
import { isNewsletterScheduled, getNewsletterTitle, type Newsletter } from '../newsletters.ts'
import { getWorkAccessButtonProps, type NewsletterViewProps } from './viewProps.ts'

interface NewsletterCardsProps extends Pick<NewsletterViewProps, 'prefillChatInput' | 'canWork'> {
  /**
   * Names the card list for screen readers and is also the second argument of the incremental
   * rendering hook.
   */
  label: string
  newsletters: readonly Newsletter[]
  /** Whether these newsletters are drafts, which can still be edited. */
  areDrafts?: boolean
}

export function NewsletterCards(props: NewsletterCardsProps) {
  const { label, newsletters, areDrafts = false, prefillChatInput, canWork } = props
  // The cards are drawn from the hook's `items` instead of `newsletters`, and the same object goes
  // to `LoadMoreAtListEnd`, so both work on one list state.
  const renderedList = useIncrementallyRenderedList(newsletters, label)
  return (
    <>
      <Cards size="wide" className="qv-newsletters-mailings" aria-label={label}>
        {renderedList.items.map((newsletter) => (
          <NewsletterCard
            key={newsletter.id}
            newsletter={newsletter}
            isDraft={areDrafts}
            prefillChatInput={prefillChatInput}
            canWork={canWork}
          />
        ))}
      </Cards>
      <LoadMoreAtListEnd list={renderedList} />
    </>
  )
}

interface NewsletterCardProps extends Pick<NewsletterViewProps, 'prefillChatInput' | 'canWork'> {
  newsletter: Newsletter
  /**
   * Comes from the list's `areDrafts`, not from the newsletter's own status, so the caller decides
   * whether "Continue in chat" appears.
   */
  isDraft: boolean
}

function NewsletterCard(props: NewsletterCardProps) {
  const { newsletter, isDraft, prefillChatInput, canWork } = props
  const { id, subject_line: subject, preview_text: preview, archive_url: archive } = newsletter
  // Used as the heading and inside the chat requests, so that the user and Quorvin refer to the
  // campaign by the same title.
  const title = getNewsletterTitle(newsletter)
  // Empty subjects and preview texts are skipped, while an empty list name or type gets a
  // fallback: without both, the line reads "Mailchimp audience · regular". The label of the second
  // date follows the status: "scheduled" gives "Scheduled", "sent" gives "Sent", both with
  // `send_time`.
  return (
    <PublicationCard
      title={title}
      endContent={<ProgramStatusBadge status={newsletter.status} />}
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
          {isDraft && (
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
        {newsletter.list_name || 'Mailchimp audience'} · {newsletter.type || 'regular'}
      </p>
      <DetailList
        details={[
          ['Created', formatProgramDateTime(newsletter.create_time)],
          [
            isNewsletterScheduled(newsletter) ? 'Scheduled' : 'Sent',
            formatProgramDateTime(newsletter.send_time),
          ],
        ]}
      />
    </PublicationCard>
  )
}
