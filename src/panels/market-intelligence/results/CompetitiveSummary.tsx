import { useEffect, useEffectEvent, useRef } from 'react'
import { useActionRunner, useLoad } from '../../../kit/data/index.ts'
import { Button, ErrorNotices, Section } from '../../../kit/ui/index.ts'
import { loadCompetitiveSummary } from '../requests.ts'
import { useSearchTabState } from '../useMarket.ts'

/** The service's summary of what the competitors in a list have in common and how they differ. */
export function CompetitiveSummary({ listId }: { listId: number }) {
  const summary = useLoad(['market summary', listId], () => loadCompetitiveSummary(listId))
  // The service writes the summary once the research has finished, so reload it then.
  const isDone = useSearchTabState(({ progress }) => progress?.status === 'complete')
  const wasDone = useRef(isDone)
  const reload = useEffectEvent(summary.reload)
  useEffect(() => {
    if (isDone && !wasDone.current) void reload()
    wasDone.current = isDone
  }, [isDone])
  const action = useActionRunner()
  const regenerateCompetitiveSummary = () =>
    action.run('refresh', async () => {
      const text = await loadCompetitiveSummary(listId, true)
      summary.setData(() => text)
    })
  if (!summary.data && !summary.error) return null
  return (
    <Section title="Competitive Summary" icon="clipboard">
      <ErrorNotices loadState={summary} actionRunner={action} />
      <p className="qv-market-text">
        {action.busy ? '⏳ Regenerating competitive summary...' : summary.data}
      </p>
      <div>
        <Button
          size="small"
          icon="refresh"
          busy={action.busy}
          onClick={() => void regenerateCompetitiveSummary()}
        >
          Refresh
        </Button>
      </div>
    </Section>
  )
}
