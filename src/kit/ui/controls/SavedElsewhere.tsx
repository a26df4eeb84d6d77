import { formatDay } from '../../../lib/time.ts'
import { Button } from './Button.tsx'

interface SavedElsewhereProps {
  /** For example, "2026-11-12". */
  day: string
  /** The service's message about the save. */
  message?: string
  onShow: () => void
}

/**
 * For `useToast`, after saving a record with a date that the list doesn't show. Otherwise, the
 * record would seem to be lost.
 */
export const SavedElsewhere = ({ day, message, onShow }: SavedElsewhereProps) => (
  <>
    {message ? `${message} It’s dated` : 'Saved for'} {formatDay(day)}.{' '}
    <Button size="small" tone="quiet" onClick={onShow}>
      Show it
    </Button>
  </>
)
