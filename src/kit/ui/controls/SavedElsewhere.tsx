import { formatDay } from '../../../lib/time.ts'
import { Button } from './Button.tsx'

interface SavedElsewhereProps {
  /** "2026-11-12" */
  day: string
  /** What the service says of the save. */
  message?: string
  onShow: () => void
}

/** For `useToast`, after a save for a day that the list doesn't show: it would seem lost. */
export const SavedElsewhere = ({ day, message, onShow }: SavedElsewhereProps) => (
  <>
    {message ? `${message} It’s dated` : 'Saved for'} {formatDay(day)}.{' '}
    <Button size="small" tone="quiet" onClick={onShow}>
      Show it
    </Button>
  </>
)
