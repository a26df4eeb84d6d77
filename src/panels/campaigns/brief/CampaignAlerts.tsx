import { EmojiText } from '../../../kit/icons/index.ts'
import { useActionRunner, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  PlainList,
  ActionError,
  Section,
  Skeleton,
  type Tone,
} from '../../../kit/ui/index.ts'
import { dismissAlert, type Alert } from './brief.ts'

interface AlertsProps {
  campaignId: number
  alerts: Loaded<Alert[]>
  /**
   * Expected number of alerts. Their space is reserved while they load, so that the content below
   * doesn't move.
   */
  expectedCount: number
  toast: (text: string) => void
  onDismissed: () => void
  /** Whether phones show the alerts collapsed to one line. */
  isCollapsible: boolean
}

const MAX_VISIBLE = 3
const TONES: Readonly<Record<string, Tone | undefined>> = { critical: 'error', warning: 'warning' }
const EMOJIS: Readonly<Record<string, string | undefined>> = { critical: '🚨', warning: '⚠️' }

/**
 * Alerts that the service has derived from a campaign's ad reports. Only the first three are
 * visible.
 */
export function CampaignAlerts(props: AlertsProps) {
  const { campaignId, alerts, expectedCount, toast, onDismissed, isCollapsible } = props
  const action = useActionRunner()
  const allAlerts = alerts.data ?? []
  // `hidesRow` of the "Dismiss" button hides an alert while it is being dismissed, so show the next
  // one in its place.
  const pendingDismissals = allAlerts.filter(({ id }) => action.isBusy(`dismiss ${id}`))
  const visibleAlerts = allAlerts.slice(0, MAX_VISIBLE + pendingDismissals.length)
  const hiddenCount = allAlerts.length - visibleAlerts.length
  const dismissCampaignAlert = ({ id, message }: Alert) =>
    void action.run(`dismiss ${id}`, message, async () => {
      await dismissAlert(campaignId, id)
      alerts.setData((current) => current.filter((alert) => alert.id !== id))
      toast('Dismissed the Campaign alert.')
      onDismissed()
    })
  return (
    <>
      <ErrorNotices loadState={alerts} />
      {alerts.loading && expectedCount > 0 && (
        <Skeleton count={Math.min(MAX_VISIBLE, expectedCount)} />
      )}
      {allAlerts.length > 0 && (
        <div data-qv-group="">
          <Section
            title="Alerts"
            icon="warning"
            count={allAlerts.length}
            collapsible={isCollapsible ? 'phone' : 'never'}
            isCollapsedOnPhone
            hidesTitleFromAssistant
            className="qv-section-quiet"
          >
            <PlainList className="qv-campaigns-alerts" aria-label="Alerts">
              {visibleAlerts.map((alert) => {
                const error = action.getError(`dismiss ${alert.id}`)
                return (
                  <li key={alert.id} data-tone={TONES[alert.severity] ?? 'info'}>
                    <span>
                      <EmojiText text={EMOJIS[alert.severity] ?? 'ℹ️'} />
                    </span>
                    <span id={`campaign-alert-${alert.id}`}>{alert.message}</span>
                    <Button
                      size="small"
                      tone="quiet"
                      aria-describedby={`campaign-alert-${alert.id}`}
                      busy={action.isBusy(`dismiss ${alert.id}`)}
                      hidesRow
                      onClick={() => dismissCampaignAlert(alert)}
                    >
                      Dismiss
                    </Button>
                    {error && <ActionError onDismiss={action.clearError}>{error}</ActionError>}
                  </li>
                )
              })}
              {hiddenCount > 0 && <li>+{hiddenCount} more alerts</li>}
            </PlainList>
          </Section>
        </div>
      )}
    </>
  )
}
