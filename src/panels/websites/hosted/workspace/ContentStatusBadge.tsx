import { Badge } from '../../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../../lib/text.ts'
import type { SiteRow } from './siteRows.ts'

/** A badge with the status of a page, article or event. Published content is highlighted. */
export function ContentStatusBadge({ status, state }: Pick<SiteRow, 'status' | 'state'>) {
  const statusText = status || state
  return (
    statusText && (
      <Badge tone={statusText === 'published' ? 'success' : 'neutral'}>
        {titleCaseKey(statusText)}
      </Badge>
    )
  )
}
