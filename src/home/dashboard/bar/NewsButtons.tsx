/*
 * Lists the current system announcement and the latest completion message, leaving out whichever
 * has no text. The rows differ in icon and title but open the same place.
 */
import { Megaphone } from 'lucide-react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { List, Row } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { useSection } from '../useSection.ts'

/** System announcements and finished background work. */
export function NewsButtons() {
  const { host } = useHome()
  const announcement = useSection('announcement')
  const completion = useSection('completion')
  // One handler serves both rows, so a completion with `link_type` `review` also leads to the
  // messages; the type affects only its icon.
  const onOpen = host.linkTo('messages')
  // Returns null so that no empty list takes up space in the dashboard.
  if (!announcement.message && !completion.message) return null
  return (
    <List className="qv-dashboard-news">
      {announcement.message && (
        <Row
          lead={<Megaphone size={20} strokeWidth={1.8} />}
          title="System announcement"
          note={announcement.message}
          end="Open"
          onOpen={onOpen}
        />
      )}
      {completion.message && (
        <Row
          lead={<UiIcon name={completion.link_type === 'review' ? 'folder' : 'refresh'} />}
          title="Background work update"
          note={completion.message}
          end="Open"
          onOpen={onOpen}
        />
      )}
    </List>
  )
}
