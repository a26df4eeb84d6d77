import { ArrowLeft } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '../../kit/ui/index.ts'

interface BackToListProps {
  /** Disables the button while something is being generated, which can take minutes. */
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
    // With this attribute, the browser's back button clicks this button. Without it, the browser's
    // button closes the Creatives panel.
    data-qv-way-back={disabled ? undefined : ''}
    onClick={onClick}
  >
    {children}
  </Button>
)
