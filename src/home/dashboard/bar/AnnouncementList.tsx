/*
 * Turns two dashboard sections into rows of one list, each shown only if its section has a
 * message. Both rows share a single handler, which leads to the messages.
 */
import { Megaphone } from 'lucide-react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { List, Row } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { useDashboardSection } from '../useDashboardSection.ts'

/** Announcements of the system, and messages about background work that has finished. */
export function AnnouncementList() {
  const { host } = useHome()
  const announcement = useDashboardSection('announcement')
  // The `link_type` of this section only selects the icon, a folder for `review` and a refresh
  // sign otherwise. It does not change where the row leads.
  const completion = useDashboardSection('completion')
  const onOpen = host.linkTo('messages')
  // Without this check, an empty list would be rendered when neither section has a message.
  if (!announcement.message && !completion.message) return null
  return (
    <List className="qv-dashboard-news">
      {announcement.message && (
        <Row
          startContent={<Megaphone size={20} strokeWidth={1.8} />}
          title="System announcement"
          note={announcement.message}
          endContent="Open"
          onOpen={onOpen}
        />
      )}
      {completion.message && (
        <Row
          startContent={<UiIcon name={completion.link_type === 'review' ? 'folder' : 'refresh'} />}
          title="Background work update"
          note={completion.message}
          endContent="Open"
          onOpen={onOpen}
        />
      )}
    </List>
  )
}
