import type { ReactNode } from 'react'
import { HelpTrigger, Notice } from '../../../../kit/ui/index.ts'
import type { ReceptionSettings } from '../../settings.ts'

interface ReceptionAccessGuardProps {
  reception: ReceptionSettings | undefined
  children: (reception: ReceptionSettings) => ReactNode
}

/** Shows the reception settings only to users who can change them. */
export function ReceptionAccessGuard({ reception, children }: ReceptionAccessGuardProps) {
  if (!reception?.installed)
    return <Notice tone="error">Reception database update required.</Notice>
  if (!reception.can_manage)
    return (
      <p>
        Managed by your reception administrators.
        <HelpTrigger variant="assistant-help" title="Reception access">
          <p>
            The tenant owner chooses which administrators can manage recipients, calendars and
            live-call destinations. You can claim alerts sent to you without administration access.
          </p>
        </HelpTrigger>
      </p>
    )
  return (
    <>
      {!reception.push_service_enabled && (
        <Notice tone="warning">Push is disabled on the server. Alerts are queued for retry.</Notice>
      )}
      {children(reception)}
    </>
  )
}
