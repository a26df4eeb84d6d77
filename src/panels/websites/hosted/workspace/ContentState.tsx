import { Badge } from '../../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../../lib/text.ts'
import type { SiteRow } from './sections.ts'

/** A badge with the status. Published content is highlighted. */
export function ContentState({ status, state }: Pick<SiteRow, 'status' | 'state'>) {
  const word = status || state
  return (
    word && <Badge tone={word === 'published' ? 'success' : 'neutral'}>{titleCaseKey(word)}</Badge>
  )
}
