import { Badge, List, Notice, Row } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { ModuleCard } from './ModuleCard.tsx'
import { ModuleBlock } from './ModuleRow.tsx'
import { ModuleNote } from './moduleParts.tsx'
import type { CardButton } from './moduleData.ts'
import { getRequestChannelLabel, getServiceRequestCountTexts } from './selectors/requests.ts'

const BUTTONS: readonly CardButton[] = [
  { label: 'Open Service Requests', target: { panel: 'serviceRequests' } },
]

export const RequestsCard = () => (
  <ModuleCard buttons={BUTTONS}>
    <UnreadServiceRequests />
  </ModuleCard>
)

export const RequestsRow = () => (
  <ModuleBlock buttons={BUTTONS}>
    <UnreadServiceRequests />
  </ModuleBlock>
)

/** Customer requests that no one has read yet. */
function UnreadServiceRequests() {
  const { host } = useHome()
  const requests = useDashboardSection('service_requests')
  if (requests.error) return <Notice tone="error">{requests.error}</Notice>
  if (!requests.eligible)
    return <ModuleNote>Service Requests are unavailable for this account.</ModuleNote>
  const { counts, channels, moreNotice } = getServiceRequestCountTexts(requests)
  return (
    <>
      <p className="qv-module-summary">
        <span>
          <b>{requests.unread} unread</b> · {counts}
        </span>
        {channels}
      </p>
      <List className="qv-module-lines">
        {requests.recent_unread.map(
          ({ id, request_type, channel, name, received_at, display_time }) => (
            <Row
              key={id}
              title={
                <>
                  <span className="qv-hidden-text">
                    Open {getRequestChannelLabel(channel)} request from{' '}
                  </span>
                  {name} <Badge>{getRequestChannelLabel(channel)}</Badge>
                </>
              }
              note={<time dateTime={received_at}>{display_time}</time>}
              onOpen={host.linkTo(
                'serviceRequestEmail',
                id,
                request_type === 'quote' ? 'quote' : 'support',
              )}
            />
          ),
        )}
      </List>
      {requests.unread === 0 && <ModuleNote>No unread requests.</ModuleNote>}
      {moreNotice && <ModuleNote>{moreNotice}</ModuleNote>}
    </>
  )
}
