import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Button, ButtonLink, ActionError } from '../../../kit/ui/index.ts'
import { useLinkActionFinder, type LinkTarget } from '../modules/linkTargets.ts'
import { joinWithMiddleDots } from '../labels.ts'
import type { EmailItem } from './records.ts'
import type { EmailModule } from './useEmailModule.ts'
import { formatEmailActivityTime } from './emailLabels.ts'
import { EMAIL_INBOX, getUrlIfKnownWebmail } from './emailLinks.ts'

/** An email that needs the user's attention. Marking it as reviewed removes it from the list. */
export function PriorityEmail({
  item,
  emailModule,
}: {
  item: EmailItem
  emailModule: EmailModule
}) {
  const { reasons, account_labels } = item
  const isSaving = emailModule.isSavingItem(item)
  const reviewLabel = item.reviewed ? 'Return to attention list' : 'Mark reviewed'
  return (
    <AnimatedDetails className="qv-email-message" data-qv-record={`email ${item.id}`}>
      <summary>
        <span>
          <b>{item.from}</b>
          <span>{item.subject}</span>
        </span>
        {item.occurred_at && <time>{formatEmailActivityTime(item.occurred_at)}</time>}
      </summary>
      {item.excerpt && <p>{item.excerpt}</p>}
      <p className="qv-module-mark" data-tone={item.urgent ? 'warning' : 'neutral'}>
        {joinWithMiddleDots(
          reasons.join(' · '),
          account_labels.join(', '),
          item.reviewed && 'Reviewed',
        )}
      </p>
      <div>
        <OpenEmailButton item={item} />
        <Button
          size="small"
          tone="quiet"
          busy={isSaving}
          // Reviewed emails disappear from the list, unless the user has selected "Show reviewed."
          hidesRow={!emailModule.displayOptions.showsReviewed}
          disabled={!emailModule.activity?.review_available || emailModule.isSaving}
          onClick={() => emailModule.toggleReviewed(item)}
        >
          {isSaving ? 'Saving…' : reviewLabel}
        </Button>
      </div>
      <ActionError>{emailModule.getItemError(item)}</ActionError>
    </AnimatedDetails>
  )
}

/**
 * Button that opens the service request that was created from an email. If there is none, it opens
 * the email itself, or the inbox with Quorvin's summaries if the email has no link.
 */
function OpenEmailButton({ item }: { item: EmailItem }) {
  const { request_id, request_type, source_url } = item
  if (request_id) {
    const requestType = request_type || 'support'
    return (
      <OpenPanelButton
        label="Open request"
        target={{ panel: 'serviceRequestEmail', id: request_id, extra: requestType }}
      />
    )
  }
  const webmailUrl = getUrlIfKnownWebmail(source_url)
  if (!webmailUrl) return <OpenPanelButton label="Ask Quorvin" target={EMAIL_INBOX} />
  return (
    <ButtonLink size="small" href={webmailUrl}>
      Open email
    </ButtonLink>
  )
}

function OpenPanelButton({ label, target }: { label: string; target: LinkTarget }) {
  const findLinkAction = useLinkActionFinder()
  const onOpen = findLinkAction(target)
  return (
    onOpen && (
      <Button size="small" onClick={onOpen}>
        {label}
      </Button>
    )
  )
}
