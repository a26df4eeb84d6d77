import { LucideProvider } from 'lucide-react'
import type { ReactNode } from 'react'

/** Icons that aren't in the named set come straight from `lucide-react`; here they get our weight. */
export function IconStyle({ children }: { children: ReactNode }) {
  return (
    <LucideProvider size={20} strokeWidth={1.8}>
      {children}
    </LucideProvider>
  )
}
