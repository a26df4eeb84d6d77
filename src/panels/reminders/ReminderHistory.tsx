import { useState } from 'react'
import { useLoad } from '../../kit/data/index.ts'
import { Button, List, Notice, Row } from '../../kit/ui/index.ts'
import { formatDateTime } from '../../lib/time.ts'
import { loadReminderHistory, type Reminder } from './reminders.ts'

/** Button that loads and shows what has happened to a reminder, such as "snoozed". */
export function ReminderHistory({ reminderId }: { reminderId: Reminder['id'] }) {
  const [shouldLoad, setShouldLoad] = useState(false)
  const history = useLoad(
    ['reminder history', reminderId],
    (signal) => loadReminderHistory(reminderId, signal),
    { enabled: shouldLoad },
  )
  return (
    <>
      <Button
        tone="quiet"
        size="small"
        busy={history.refreshing}
        onClick={() => {
          if (shouldLoad) void history.reload()
          else setShouldLoad(true)
        }}
      >
        View history
      </Button>
      {history.error && <Notice tone="error">{history.error}</Notice>}
      {history.data && (
        <>
          <p className="qv-field-help">
            Latest {history.data.length} history events. Older reminders may have no completion
            history.
          </p>
          <List>
            {history.data.map(({ at, action: name }, index) => (
              <Row
                key={`${at} ${index}`}
                title={`${formatDateTime(at)} · ${name.replaceAll('_', ' ')}`}
              />
            ))}
          </List>
        </>
      )}
    </>
  )
}
