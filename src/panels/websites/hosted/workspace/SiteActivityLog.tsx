/*
 * Shows a site's activity as rows without actions, loaded by the shared section hook and paged
 * through the same `list` object.
 */
import { List, ListOrStatus, Row } from '../../../../kit/ui/index.ts'
import { SectionPager } from './SectionPager.tsx'
import type { SectionProps } from './sections.ts'
import { readRows, getSiteRecordTitle, useSiteSectionRows } from './siteRows.ts'

/** The activity log of a site. */
export function SiteActivityLog(props: SectionProps) {
  const list = useSiteSectionRows(props, 'activity', readRows)
  // While another page loads, `aria-busy` marks the rows as about to change. A row without a
  // `status` shows its `state` instead.
  return (
    <ListOrStatus
      loadState={list}
      count={list.items.length}
      empty={{ icon: 'clock', title: 'No activity to show.' }}
    >
      <List aria-label="Activity" aria-busy={list.isPreviousData || list.loadingMore}>
        {list.items.map((row) => (
          <Row
            key={row.id}
            title={getSiteRecordTitle(row)}
            note={row.status || row.state}
            endContent={row.created_at}
          />
        ))}
      </List>
      <SectionPager label="Activity" list={list} />
    </ListOrStatus>
  )
}
