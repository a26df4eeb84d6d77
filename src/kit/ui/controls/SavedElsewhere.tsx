import { formatDay } from '../../../lib/time.ts'
import { Button } from './Button.tsx'

interface SavedElsewhereProps {
  /** "2026-11-12" */
  day: string
  onShow: () => void
}

/** For `useNotice`, after a save for a day that the list doesn't show: it would seem lost. */
export const SavedElsewhere = ({ day, onShow }: SavedElsewhereProps) => (
  <>
    Saved for {formatDay(day)}.{' '}
    <Button size="small" tone="quiet" onClick={onShow}>
      Show it
    </Button>
  </>
)
