import type { ReactNode } from 'react'
import { useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { Button, Failures, Hint, ServiceDownload } from '../../../kit/ui/index.ts'
import type { MadeFile } from '../expenses.ts'

interface ExportsProps<Made extends MadeFile> {
  choices: readonly { label: string; make: () => Promise<Made>; disabled?: boolean }[]
  /** While one is being made. */
  status?: string
  /** What the link says behind "Download CSV · 12". */
  link?: (made: Made) => string
  /** What else there is to say about the file. */
  note?: (made: Made) => ReactNode
}

/**
 * Has the service make a file, then links to it. Give it a `key` of what is exported: a file of
 * something else than is on screen must not turn up.
 */
export function Exports<Made extends MadeFile>(props: ExportsProps<Made>) {
  const { choices, status = 'Preparing your export…', link, note } = props
  const [made, setMade] = useState<Made | null>(null)
  const action = useAction()
  return (
    <div className="qv-expense-exports">
      <div>
        {choices.map(({ label, make, disabled = false }) => (
          <Button
            key={label}
            size="small"
            busy={action.isBusy(label)}
            disabled={disabled || action.busy}
            onClick={() => {
              setMade(null)
              void action.run(label, async () => setMade(await make()))
            }}
          >
            {label}
          </Button>
        ))}
      </div>
      <Failures action={action} />
      <div role="status">
        {action.busy && status}
        {made && (
          <>
            <ServiceDownload size="small" tone="primary" href={made.download_url}>
              Download {(made.format || 'csv').toUpperCase()} · {made.entries}{' '}
              {link?.(made) ?? 'expenses'}
            </ServiceDownload>
            {note && <Hint>{note(made)}</Hint>}
          </>
        )}
      </div>
    </div>
  )
}
