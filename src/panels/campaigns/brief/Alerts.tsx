import { EmojiText } from '../../../kit/icons/index.ts'
import { useAction, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  Failures,
  PlainList,
  Refusal,
  Section,
  Skeleton,
  type Tone,
} from '../../../kit/ui/index.ts'
import { dismissAlert } from '../writes.ts'
import type { Alert } from './brief.ts'

interface AlertsProps {
  campaign: number
  alerts: Loaded<Alert[]>
  /** Expected number of alerts. Their space is reserved, so that the content below doesn't move. */
  expected: number
  toast: (text: string) => void
  onDismissed: () => void
  /** On phones, the alerts are collapsed to one line. */
  isAside: boolean
}

const SHOWN = 3
const TONES: Readonly<Record<string, Tone | undefined>> = { critical: 'error', warning: 'warning' }
const SIGNS: Readonly<Record<string, string | undefined>> = { critical: '🚨', warning: '⚠️' }

/** Alerts from the reports of a campaign, a few at a time. */
export function Alerts(props: AlertsProps) {
  const { campaign, alerts, expected, toast, onDismissed, isAside } = props
  const action = useAction()
  const all = alerts.data ?? []
  // Alerts that are being dismissed are already hidden, so show the next ones in their place.
  const leaving = all.filter(({ id }) => action.isBusy(`dismiss ${id}`))
  const shown = all.slice(0, SHOWN + leaving.length)
  const more = all.length - shown.length
  const dismiss = ({ id, message }: Alert) =>
    void action.run(`dismiss ${id}`, message, async () => {
      await dismissAlert(campaign, id)
      alerts.change((known) => known.filter((alert) => alert.id !== id))
      toast('Dismissed the Campaign alert.')
      onDismissed()
    })
  return (
    <>
      <Failures load={alerts} />
      {alerts.loading && expected > 0 && <Skeleton count={Math.min(SHOWN, expected)} />}
      {all.length > 0 && (
        <div data-qv-group="">
          <Section
            title="Alerts"
            icon="warning"
            count={all.length}
            folds={isAside ? 'phone' : 'never'}
            bare
            named={false}
            className="qv-section-quiet"
          >
            <PlainList className="qv-campaigns-alerts" aria-label="Alerts">
              {shown.map((alert) => {
                const error = action.errorOf(`dismiss ${alert.id}`)
                return (
                  <li key={alert.id} data-tone={TONES[alert.severity] ?? 'info'}>
                    <span>
                      <EmojiText text={SIGNS[alert.severity] ?? 'ℹ️'} />
                    </span>
                    <span id={`campaign-alert-${alert.id}`}>{alert.message}</span>
                    <Button
                      size="small"
                      tone="quiet"
                      aria-describedby={`campaign-alert-${alert.id}`}
                      busy={action.isBusy(`dismiss ${alert.id}`)}
                      leaves
                      onClick={() => dismiss(alert)}
                    >
                      Dismiss
                    </Button>
                    {error && <Refusal onDismiss={action.clearError}>{error}</Refusal>}
                  </li>
                )
              })}
              {more > 0 && <li>+{more} more alerts</li>}
            </PlainList>
          </Section>
        </div>
      )}
    </>
  )
}
