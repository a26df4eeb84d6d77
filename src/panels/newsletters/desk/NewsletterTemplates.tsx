/*
 * Shows Quorvin's own newsletter templates above the layouts from the connected Mailchimp account.
 * The first group is rendered by its own component, which gets the refresh group and the callback
 * for created drafts. The Mailchimp group comes from the newsletter data, and its cards only
 * prefill chat requests. Starting a draft from a template needs Work access, while asking about it
 * doesn't.
 */
import { Badge, Button, Cards, EmptyState } from '../../../kit/ui/index.ts'
import { resolveAssetUrl } from '../../../lib/urls.ts'
import { formatProgramDateTime, PublicationCard } from '../../../publishing/index.ts'
import type { MailchimpTemplate } from '../newsletters.ts'
import { QuorvinNewsletterTemplates } from '../templates/QuorvinNewsletterTemplates.tsx'
import { getWorkAccessButtonProps, type NewsletterViewProps } from './viewProps.ts'
import { ViewHeading } from './ViewHeading.tsx'

export function NewsletterTemplates({
  newsletterData,
  canWork,
  prefillChatInput,
  onDraftCreated,
  refreshGroup,
}: NewsletterViewProps) {
  // The audience filter leaves templates alone, so this list is the same for whichever audience is
  // selected. An empty list affects only the Mailchimp section; Quorvin's templates are still
  // shown.
  const { templates } = newsletterData.provider
  return (
    <>
      <QuorvinNewsletterTemplates
        refreshGroup={refreshGroup}
        canWork={canWork}
        onAsk={prefillChatInput}
        onDraftCreated={onDraftCreated}
      />
      <ViewHeading
        title="Mailchimp templates"
        about="Existing layouts from your connected Mailchimp account."
      />
      {templates.length > 0 ? (
        <Cards size="wide" aria-label="Mailchimp templates">
          {templates.map((template) => (
            <MailchimpTemplateCard
              key={template.id}
              template={template}
              canWork={canWork}
              prefillChatInput={prefillChatInput}
            />
          ))}
        </Cards>
      ) : (
        <EmptyState
          icon="file"
          title="No templates returned"
          text="Mailchimp did not return user templates for this account."
        />
      )}
    </>
  )
}

type TemplateCardProps = Pick<NewsletterViewProps, 'canWork' | 'prefillChatInput'> & {
  template: MailchimpTemplate
}

function MailchimpTemplateCard({ template, canWork, prefillChatInput }: TemplateCardProps) {
  const { id, name, type, category } = template
  // If this yields nothing usable, the card has no start content instead of a broken image. The
  // image has an empty `alt` because the title beside it already names the template, and
  // `no-referrer` keeps the panel's address from being sent to the image host.
  const thumbnail = resolveAssetUrl(template.thumbnail)
  // The badge needs `active` to be exactly false, so a template without that field isn't marked as
  // paused. In the first line, a missing type becomes "template" and a missing category is dropped
  // together with its separator: no type and the category "Retail" give "template · Retail". The
  // date falls back to the creation date if the template has no edit date.
  return (
    <PublicationCard
      startContent={
        thumbnail ? (
          <img
            className="qv-newsletters-thumbnail"
            src={thumbnail}
            alt=""
            loading="lazy"
            referrerPolicy="no-referrer"
          />
        ) : undefined
      }
      title={name || 'Untitled template'}
      endContent={template.active === false && <Badge tone="high">PAUSED</Badge>}
      actions={
        <>
          <Button
            size="small"
            {...getWorkAccessButtonProps(canWork)}
            onClick={() =>
              prefillChatInput(
                `Use the Mailchimp template ${id} (${name}) as the starting point for a newsletter draft. Ask me which audience, subject, preview text, and content direction before creating anything.`,
              )
            }
          >
            Use for draft
          </Button>
          <Button
            size="small"
            tone="quiet"
            onClick={() =>
              prefillChatInput(
                `Summarize when I should use the Mailchimp template ${id} (${name}) and what kind of newsletter it fits best.`,
              )
            }
          >
            Ask Quorvin
          </Button>
        </>
      }
    >
      <p>{[type || 'template', category].filter(Boolean).join(' · ')}</p>
      <p>Updated {formatProgramDateTime(template.date_edited || template.date_created)}</p>
    </PublicationCard>
  )
}
