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
  /** So many may come: they have their room from the start, or what stands below would sink. */
  expected: number
  toast: (text: string) => void
  onDismissed: () => void
  /** Phones show them in one line, which unfolds. */
  isAside: boolean
}

const SHOWN = 3
const TONES: Readonly<Record<string, Tone | undefined>> = { critical: 'error', warning: 'warning' }
const SIGNS: Readonly<Record<string, string | undefined>> = { critical: '🚨', warning: '⚠️' }

/** What the reports of a campaign warn of, the first few at a time. */
export function Alerts(props: AlertsProps) {
  const { campaign, alerts, expected, toast, onDismissed, isAside } = props
  const action = useAction()
  const all = alerts.data ?? []
  // Those that are being dismissed aren't shown: the next ones have come up by then.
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
