import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../../kit/ui/index.ts'

interface BackToListProps {
  /** For minutes, while something is made: the browser's Back leaves the studio then, as "×" does. */
  rests: boolean
  onClick: () => void
  children: ReactNode
}

/** Leads from what is being made to the others of its tab. */
export const BackToList = ({ rests, onClick, children }: BackToListProps) => (
  <Button
    tone="quiet"
    icon={<ArrowLeft strokeWidth={1.8} aria-hidden="true" />}
    disabled={rests}
    data-qv-way-back={rests ? undefined : ''}
    onClick={onClick}
  >
    {children}
  </Button>
)
