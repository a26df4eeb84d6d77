import { Badge } from '../../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../../lib/text.ts'
import type { SiteRow } from './sections.ts'

/** What is live stands out. */
export function ContentState({ status, state }: Pick<SiteRow, 'status' | 'state'>) {
  const word = status || state
  return (
    word && <Badge tone={word === 'published' ? 'success' : 'neutral'}>{titleCaseKey(word)}</Badge>
  )
}
