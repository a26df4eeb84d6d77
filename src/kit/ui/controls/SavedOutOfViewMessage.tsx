import { formatDate } from '../../../lib/time.ts'
import { Button } from './Button.tsx'

interface SavedOutOfViewMessageProps {
  /** The day of the saved record, such as "2026-11-12". */
  day: string
  /** The service's message about the save. */
  message?: string
  onShow: () => void
}

/**
 * Message for `useToast` after saving a record whose date is outside of the displayed period.
 * Without it, the record would seem to be lost.
 */
export const SavedOutOfViewMessage = ({ day, message, onShow }: SavedOutOfViewMessageProps) => (
  <>
    {message ? `${message} It’s dated` : 'Saved for'} {formatDate(day)}.{' '}
    <Button size="small" tone="quiet" onClick={onShow}>
      Show it
    </Button>
  </>
)
