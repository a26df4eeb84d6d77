import { useActionRunner } from '../../../kit/data/index.ts'
import { Button, HelpTrigger, List, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { AlertDelivery, ReceptionAlert } from '../settings.ts'
import './response-status.css'

/** Records that the current user is handling the request or call in this alert. */
export type ClaimAlert = (alert: ReceptionAlert) => Promise<unknown>

const CLAIM_FAILED = 'Could not record responsibility. Please retry.'

export const canClaimAlert = (alert: ReceptionAlert | null | undefined): alert is ReceptionAlert =>
  Boolean(alert && !alert.acknowledged_at && alert.can_acknowledge)

/** Returns "Needs response", or who is handling the request. */
export function getResponseStatusText({
  acknowledged_at,
  acknowledged_by,
}: ReceptionAlert): string {
  if (!acknowledged_at) return 'Needs response'
  return acknowledged_by ? `${acknowledged_by} is handling this` : 'Response reminders stopped'
}

interface ClaimButtonProps {
  /** Name of the customer. */
  name: string
  alert: ReceptionAlert
  onClaim: ClaimAlert
}

/** The button "I’m handling this". If saving fails, the reason is displayed next to it. */
export function ClaimRequestButton({ name, alert, onClaim }: ClaimButtonProps) {
  const action = useActionRunner()
  const reason = action.getError('claim')
  return (
    <span className="qv-response-claim" role="group" aria-label={name}>
      {reason && <small role="alert">{`${CLAIM_FAILED} ${reason}`}</small>}
      <Button
        size="small"
        busy={action.busy}
        onClick={() => void action.run('claim', name, () => onClaim(alert))}
      >
        {action.busy ? 'Saving…' : 'I’m handling this'}
      </Button>
    </span>
  )
}

interface ResponseStatusProps {
  name: string
  alert: ReceptionAlert | null | undefined
  onClaim: ClaimAlert
}

/** Shows who is handling a request, and who was notified about it. */
export function RequestResponseStatus({ name, alert, onClaim }: ResponseStatusProps) {
  if (!alert) return null
  const { deliveries, acknowledged_at } = alert
  return (
    <section
      className="qv-response-control qv-shape-container"
      aria-label="Response status"
      // This element receives the focus when the request is claimed, because the clicked button
      // disappears.
      tabIndex={-1}
    >
      <div className="qv-response-status">
        <strong data-tone={acknowledged_at ? 'success' : 'warning'}>
          {getResponseStatusText(alert)}
        </strong>
        {canClaimAlert(alert) && <ClaimRequestButton name={name} alert={alert} onClaim={onClaim} />}
        <HelpTrigger variant="assistant-help" title="Response responsibility">
          <p>
            Opening or reading a request does not stop reminders. Choose “I’m handling this” when
            you take responsibility. This records who will respond; it does not mark the customer’s
            request resolved.
          </p>
          <p>
            Unclaimed requests receive at most one reminder every 24 hours. New calls and messages
            still notify you immediately. Closing, cancelling, archiving or marking the request as
            spam also stops reminders.
          </p>
        </HelpTrigger>
      </div>
      <Section title="Notification status" className="qv-section-quiet" hidesTitleFromAssistant>
        <h4>
          Recipients
          <HelpTrigger variant="assistant-help" title="Notification status">
            <p>
              Accepted means the provider accepted delivery. It does not mean a person read the
              message. Push failures remain visible and are retried.
            </p>
          </HelpTrigger>
        </h4>
        {deliveries.length === 0 && <p>No one was notified.</p>}
        <List>
          {deliveries.map((delivery) => (
            <li key={`${delivery.user_id} ${delivery.channel}`}>{renderAlertDelivery(delivery)}</li>
          ))}
        </List>
      </Section>
    </section>
  )
}

const DELIVERY_LABELS: Partial<Record<string, string>> = {
  accepted: 'Accepted by provider',
  partial: 'Accepted on some devices',
  retry: 'Retry scheduled',
}

function renderAlertDelivery({ name, channel, status, last_error }: AlertDelivery) {
  return (
    <>
      {name} · {channel === 'push' ? 'Push + internal message' : 'Email'}
      <small>
        {DELIVERY_LABELS[status] ?? titleCaseKey(status)}
        {last_error && ` — ${last_error}`}
      </small>
    </>
  )
}
