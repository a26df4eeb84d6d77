import { UiIcon } from '../../../kit/icons/index.ts'
import { Badge, Button, SelectBox } from '../../../kit/ui/index.ts'
import { stripMarkdown } from '../../../lib/stripMarkdown.ts'
import { formatShortTime } from '../report/dates.ts'
import { routineResultTitle, type RoutineResult } from './results.ts'
import { useFocusLastOpenedItem } from './useFocusLastOpenedItem.ts'
import type { Results } from './useRoutineResults.ts'

interface ResultCardProps {
  result: RoutineResult
  resultsState: Results
  currentUserId: number | null
}

/** A routine result in the list of results. */
export function RoutineResultCard({ result, resultsState, currentUserId }: ResultCardProps) {
  const { memory_id, routine_name, summary, memory_value, can_manage, archived_at } = result
  const title = routineResultTitle(result)
  const name = [routine_name, title].filter(Boolean).join(': ')
  const isOwn = currentUserId !== null && result.memory_user_id === currentUserId
  const titleRef = useFocusLastOpenedItem(resultsState.lastOpenedId === memory_id)
  return (
    <li className="qv-auto-finding-card" data-major={result.significance === 'major' || undefined}>
      {can_manage && (
        <SelectBox selection={resultsState.selection} id={memory_id} label={`Select ${name}`} />
      )}
      <div>
        <button ref={titleRef} type="button" onClick={() => resultsState.open(result)}>
          {title}
        </button>
        <p className="qv-routine-labels">
          <span>{routine_name}</span>
          {result.created_at && <span>{formatShortTime(result.created_at)}</span>}
          <RoutineResultBadges result={result} isOwn={isOwn} />
        </p>
        <div className="qv-routine-summary">
          {summary && <p>{stripMarkdown(summary)}</p>}
          {memory_value && memory_value !== summary && (
            <Button
              tone="quiet"
              size="small"
              className="qv-routine-open-result"
              aria-label={`Open result: ${name}`}
              onClick={() => resultsState.open(result)}
            >
              Open result →
            </Button>
          )}
        </div>
      </div>
      <Button
        tone="quiet"
        size="small"
        className="qv-routine-row-action"
        aria-label={`${archived_at ? 'Restore' : 'Delete'} ${name}`}
        title={
          archived_at
            ? 'Restore this finding to the feed'
            : 'Delete — hides from the feed but stays searchable in chat'
        }
        disabled={!can_manage}
        busy={resultsState.action.isBusy(`result ${memory_id}`)}
        hidesRow={!resultsState.query.include_archived}
        onClick={() => void resultsState.toggleArchived(result)}
      >
        {archived_at ? 'Restore' : 'Delete'}
      </Button>
    </li>
  )
}

function RoutineResultBadges({ result, isOwn }: { result: RoutineResult; isOwn: boolean }) {
  const { significance, owner_name, memory_scope, memory_audience, routine_status } = result
  return (
    <>
      {significance === 'major' && (
        <Badge pill tone="accent">
          Major
        </Badge>
      )}
      {significance === 'minor' && <Badge>Minor</Badge>}
      {owner_name && !isOwn && (
        <span title={`Team routine owned by ${owner_name}`}>from {owner_name}</span>
      )}
      {memory_scope === 'account' && (
        <Badge tone="info" title={`Team routine — audience: ${memory_audience ?? 'everyone'}`}>
          team
        </Badge>
      )}
      {Boolean(result.has_embedding) && (
        <span title="Semantically searchable in chat">
          <UiIcon name="search" className="qv-text-icon" />
        </span>
      )}
      {routine_status && routine_status !== 'active' && <Badge>{routine_status}</Badge>}
      {result.archived_at && (
        <Badge tone="error" title="This finding is deleted. Still searchable in chat.">
          deleted
        </Badge>
      )}
    </>
  )
}
