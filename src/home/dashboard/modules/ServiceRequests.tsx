import { Badge, List, Notice, Row } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { ModuleCard } from './ModuleCard.tsx'
import { ExpandedModuleRow } from './ModuleRow.tsx'
import { Empty } from './lines.tsx'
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
  <ExpandedModuleRow buttons={BUTTONS}>
    <UnreadServiceRequests />
  </ExpandedModuleRow>
)

/** Customer requests that no one has read yet. */
function UnreadServiceRequests() {
  const { host } = useHome()
  const requests = useDashboardSection('service_requests')
  if (requests.error) return <Notice tone="error">{requests.error}</Notice>
  if (!requests.eligible) return <Empty>Service Requests are unavailable for this account.</Empty>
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
        {requests.recent_unread.map(({ id, request_type, channel, name, ...request }) => (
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
            note={<time dateTime={request.received_at}>{request.display_time}</time>}
            onOpen={host.linkTo(
              'serviceRequestEmail',
              id,
              request_type === 'quote' ? 'quote' : 'support',
            )}
          />
        ))}
      </List>
      {requests.unread === 0 && <Empty>No unread requests.</Empty>}
      {moreNotice && <Empty>{moreNotice}</Empty>}
    </>
  )
}
