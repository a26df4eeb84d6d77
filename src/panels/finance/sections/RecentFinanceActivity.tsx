/*
 * Lists recent operations with their status, verification level and time. Each has a button that
 * asks the assistant to explain it, using the ID of the operation.
 */
import { Button, List, Row, Section } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { formatFinanceTime } from '../format.ts'
import type { FinanceAttention } from '../finance.ts'
import { getOperationExplanationPrompt } from '../prompts.ts'

interface RecentFinanceActivityProps {
  activity: FinanceAttention['recent_activity']
  timeZone: string
  onAsk: (text: string) => void
}

export function RecentFinanceActivity({ activity, timeZone, onAsk }: RecentFinanceActivityProps) {
  if (activity.length === 0) return null
  // Only the first 20 entries are rendered, in the order in which they arrive, while `count`
  // covers all of them. For 35 entries, it is 35 above 20 rows. An entry without a verification
  // level says so explicitly, whereas an empty time is simply left out.
  return (
    <Section
      title="Recent verified Quorvin activity"
      count={activity.length}
      toolGroup="finance"
      collapsible="phone"
      hidesTitleFromAssistant
    >
      <List>
        {activity.slice(0, 20).map((entry) => (
          <Row
            key={entry.operation_uuid}
            title={`${titleCaseKey(entry.action)} · ${titleCaseKey(entry.status)}`}
            note={[
              entry.verification_level
                ? titleCaseKey(entry.verification_level)
                : 'No verification label',
              formatFinanceTime(entry.created_at, timeZone),
            ]
              .filter(Boolean)
              .join(' · ')}
          >
            <Button
              size="small"
              tone="quiet"
              onClick={() => onAsk(getOperationExplanationPrompt(entry.operation_uuid))}
            >
              Ask Quorvin
            </Button>
          </Row>
        ))}
      </List>
    </Section>
  )
}
