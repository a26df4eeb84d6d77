/*
 * Shows the chart and the recorded entries of a goal, and loads earlier entries on request. The
 * first page comes from the caller in `history`; earlier pages are merged into that same loaded
 * data, so the chart, the list and the button are all rendered from one object.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { useActionRunner, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  ErrorNotices,
  HelpPopover,
  HintText,
  List,
  RecordOrStatus,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { loadGoalProgressHistory } from '../goals.ts'
import type { Goal } from '../records.ts'
import { formatKeyAsWords, formatWithUnit } from '../format.ts'
import { ProgressChart } from './ProgressChart.tsx'
import type { ProgressHistory, ProgressRecord } from './records.ts'

interface ProgressHistoryProps {
  goal: Goal
  /**
   * Must belong to `goal`, because earlier pages are requested with the id of that goal and added
   * to this data.
   */
  history: Loaded<ProgressHistory>
}

/** Everything that was recorded for a goal, read-only. */
export function GoalProgressHistory({ goal, history }: ProgressHistoryProps) {
  // Tracks the request for earlier entries: it keeps the button busy and passes a failure to
  // `ErrorNotices`.
  const action = useActionRunner()
  const showEarlierRecords = () =>
    void action.run('earlier', async () => {
      // The next request needs the offset and source hash of the data loaded so far.
      const previousPage = await history.waitForData()
      const earlierPage = await loadGoalProgressHistory(goal.id, { previousPage })
      // Everything but the records is taken from the new page, above all `next_offset`: keeping
      // the old one would load the same page again. The records are appended, so 20 shown and 20
      // loaded give 40, with the earlier ones last. When `next_offset` is null, the button
      // disappears.
      history.setData(({ records }) => ({
        ...earlierPage,
        records: [...records, ...earlierPage.records],
      }))
    })
  return (
    <article className="qv-goal-detail">
      <HintText>Progress &amp; history · Read only</HintText>
      <RecordOrStatus loadState={history}>
        {(data) => (
          <>
            <p>Progress from: {data.source}</p>
            <ProgressChart progress={data} />
            <HelpPopover variant="mobile-info" title="How to read this progress chart">
              <HintText>{data.coverage}</HintText>
              <HintText>{data.interpretation}</HintText>
            </HelpPopover>
            <Section title={`History (${data.record_count})`} initiallyOpen>
              <List>
                {data.records.map((record) => (
                  <Row
                    key={record.id}
                    title={formatWithUnit(getValueOrTitle(record), record.unit)}
                    note={getProgressRecordDetails(record)}
                  />
                ))}
              </List>
              <ErrorNotices actionRunner={action} />
              {data.next_offset !== null && (
                <div>
                  <Button size="small" busy={action.busy} onClick={showEarlierRecords}>
                    Show earlier entries
                  </Button>
                </div>
              )}
            </Section>
          </>
        )}
      </RecordOrStatus>
    </article>
  )
}

/**
 * Uses the first text that isn't empty. A record with neither a value nor a title is named after
 * its action.
 */
const getValueOrTitle = ({ value, title, action }: ProgressRecord) =>
  value || title || formatKeyAsWords(action)

/**
 * Returns the text below a record, such as "Met at the market. · Measured: Nov 2, 2026, 5:30 PM".
 */
const getProgressRecordDetails = ({
  note,
  recorded_at,
  date_label,
  reversed,
  reason,
}: ProgressRecord): string =>
  [
    note,
    recorded_at ? `${date_label}: ${formatDateTime(recorded_at)}` : 'Date not recorded',
    reversed ? 'Reversed · excluded from chart' : reason,
  ]
    .filter(Boolean)
    .join(' · ')
