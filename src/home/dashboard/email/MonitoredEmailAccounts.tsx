import { useSession } from '../../../kit/data/index.ts'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { ModuleCardButtons } from '../modules/ModuleCardButtons.tsx'
import type { CardButton } from '../modules/moduleData.ts'
import type { EmailModule } from './useEmailModule.ts'
import { formatEmailActivityTime } from './emailLabels.ts'
import { EMAIL_INBOX } from './emailLinks.ts'

/** The connected email accounts with their monitoring status, and links to the email settings. */
export function MonitoredEmailAccounts({ emailModule }: { emailModule: EmailModule }) {
  const { activity, connections } = emailModule
  const role = useSession((session) => session.role)
  const canUseEmailAssistant = role === 'admin' || role === 'staff'
  const settingsButtons: CardButton[] = [
    {
      label: connections.length > 0 ? 'Manage email accounts' : 'Add an email account',
      target: { profile: 'accounts' },
      quiet: true,
    },
    { label: 'Manage Priority Watches', target: { profile: 'email' }, quiet: true },
  ]
  if (canUseEmailAssistant)
    settingsButtons.push({
      label: 'Email Assistant settings',
      target: { profile: 'assistant' },
      quiet: true,
    })
  return (
    <AnimatedDetails>
      <summary>Accounts & monitoring ({connections.length})</summary>
      {connections.length === 0 && (
        <p>Connect an inbox to check email and create Priority Watches.</p>
      )}
      {connections.map(({ uuid, label, email_address }) => {
        const account = activity?.accounts.find((it) => it.uuid === uuid)
        return (
          <AnimatedDetails key={uuid}>
            <summary>
              <b>{label}</b> {email_address}
            </summary>
            <p>{account?.message || 'Monitoring status unavailable.'}</p>
            {account?.last_checked_at && (
              <p>Last check: {formatEmailActivityTime(account.last_checked_at)}</p>
            )}
            <ModuleCardButtons
              buttons={[{ label: 'Open Email Inbox', target: EMAIL_INBOX, quiet: true }]}
            />
          </AnimatedDetails>
        )
      })}
      <ModuleCardButtons buttons={settingsButtons} />
      {canUseEmailAssistant && (
        <p className="qv-module-state">
          Automatic replies are separate from Priority Watch alerts.
        </p>
      )}
    </AnimatedDetails>
  )
}
