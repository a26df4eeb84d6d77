import { useState } from 'react'
import { useActionRunner, useRunWithAlertAfterLeaving } from '../../../../kit/data/index.ts'
import { Button, HintText, ActionError, TextField, Toolbar } from '../../../../kit/ui/index.ts'
import { requestSitePasswordReset, revealAdminPassword, type HostedSite } from './hostedSites.ts'

interface AdminAccessProps {
  site: HostedSite
  onChanged: () => Promise<unknown>
}

/** Reveals the admin password of a hosted site, or requests a new one. */
export function AdminPasswordSection({ site, onChanged }: AdminAccessProps) {
  const [password, setPassword] = useState('')
  const action = useActionRunner()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const revealPassword = () =>
    action.run('reveal', async () => setPassword(await revealAdminPassword(site.id)))
  const requestAdminPasswordReset = () =>
    action.run('reset', async () => {
      await runWithAlert(site.site_name || site.site_url, () => requestSitePasswordReset(site.id))
      await onChanged()
    })
  return (
    <div className="qv-admin-access">
      <HintText>
        Admin passwords are available only here in the secure site details view. Quorvin will not
        reveal them in chat.
      </HintText>
      {site.has_admin_password ? (
        <div className="qv-admin-password" data-panel-private="">
          <TextField
            label="Admin password"
            readOnly
            type={password ? 'text' : 'password'}
            value={password || '••••••••••••'}
            onChange={() => {}}
          />
          <Button busy={action.busy} onClick={() => void revealPassword()}>
            {action.busy ? 'Loading...' : 'Reveal'}
          </Button>
        </div>
      ) : (
        <HintText>No admin password has been stored for this site yet.</HintText>
      )}
      {site.password_reset_status && (
        <HintText>Password reset: {site.password_reset_status}</HintText>
      )}
      <Toolbar>
        <Button
          tone="quiet"
          size="small"
          disabled={action.busy}
          onClick={() => void requestAdminPasswordReset()}
        >
          Request new password
        </Button>
      </Toolbar>
      <ActionError>{action.error}</ActionError>
    </div>
  )
}
