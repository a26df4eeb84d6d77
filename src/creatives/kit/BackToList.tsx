import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../../kit/ui/index.ts'

interface BackToListProps {
  /**
   * Disables the button while something is being generated, which can take minutes. During this
   * time, the browser's back button closes the Creatives panel instead of returning to the list.
   */
  disabled: boolean
  onClick: () => void
  children: ReactNode
}

/** Button that closes the open item and returns to the list of its tab. */
export const BackToList = ({ disabled, onClick, children }: BackToListProps) => (
  <Button
    tone="quiet"
    size="small"
    icon={<ArrowLeft strokeWidth={1.8} aria-hidden="true" />}
    disabled={disabled}
    data-qv-way-back={disabled ? undefined : ''}
    onClick={onClick}
  >
    {children}
  </Button>
)
