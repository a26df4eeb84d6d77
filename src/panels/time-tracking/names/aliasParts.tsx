import { Badge } from '../../../kit/ui/index.ts'
import { getTimeEntrySourceBadge } from '../display.ts'

/** Shows the name in another tool and, if it's different, the name in this app. */
export const AliasName = ({ from, to }: { from: string; to: string }) =>
  from === to ? (
    from
  ) : (
    <>
      {from} → <strong>{to}</strong>
    </>
  )

export function TimeSourceBadge({ source }: { source: string }) {
  const { label, tone } = getTimeEntrySourceBadge(source)
  return <Badge tone={tone}>{label}</Badge>
}
