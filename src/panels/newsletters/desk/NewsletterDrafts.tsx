/*
 * Stacks three sources of drafts: the preview under review, the drafts listed by
 * `CreativesNewsletterDrafts`, and the draft campaigns at Mailchimp. The first two receive
 * `refreshGroup`, while the Mailchimp drafts come with the newsletter data from the panel.
 * Creating a draft isn't done here; the button only prefills a chat request and is disabled
 * without Work access.
 */
import { Button, EmptyState } from '../../../kit/ui/index.ts'
import { NewsletterPreviewSection } from '../review/NewsletterPreviewSection.tsx'
import { getWorkAccessButtonProps, type NewsletterViewProps } from './viewProps.ts'
import { NewsletterCards } from './NewsletterCards.tsx'
import { CreativesNewsletterDrafts } from './CreativesNewsletterDrafts.tsx'
import { ViewHeading } from './ViewHeading.tsx'

/** Drafts to review: those that Quorvin stores, and those at the mailing service. */
export function NewsletterDrafts({
  newsletterData,
  audience,
  canWork,
  prefillChatInput,
  reviewState,
  refreshGroup,
}: NewsletterViewProps) {
  // Passed on with `areDrafts`, which is what gives these cards their "Continue in chat" button.
  // If no audience is selected, the request for a new draft says "the selected audience" instead
  // of a name.
  const drafts = newsletterData.provider.draft_campaigns
  return (
    <>
      <NewsletterPreviewSection
        reviewState={reviewState}
        canWork={canWork}
        refreshGroup={refreshGroup}
      />
      <CreativesNewsletterDrafts onAsk={prefillChatInput} refreshGroup={refreshGroup} />
      <ViewHeading
        title="Provider Drafts"
        about="Draft campaigns that currently exist in Mailchimp."
        action={
          <Button
            size="small"
            icon="chat"
            {...getWorkAccessButtonProps(canWork)}
            onClick={() =>
              prefillChatInput(
                `Create a Mailchimp provider draft for ${audience?.name ?? 'the selected audience'}. Ask for subject, preview text, source material, and approval before writing.`,
              )
            }
          >
            Create draft in chat
          </Button>
        }
      />
      {drafts.length > 0 ? (
        <NewsletterCards
          label="Provider Drafts"
          newsletters={drafts}
          areDrafts
          prefillChatInput={prefillChatInput}
          canWork={canWork}
        />
      ) : (
        <EmptyState
          icon="mail"
          title="No provider drafts"
          text="When Quorvin or a user creates a Mailchimp draft, it will appear here so it is visible outside chat."
        />
      )}
    </>
  )
}
