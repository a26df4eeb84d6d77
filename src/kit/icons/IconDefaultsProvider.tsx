import { LucideProvider } from 'lucide-react'
import type { ReactNode } from 'react'

/** Gives icons imported from `lucide-react` the same size and stroke as the named ones. */
export function IconDefaultsProvider({ children }: { children: ReactNode }) {
  return (
    <LucideProvider size={20} strokeWidth={1.8}>
      {children}
    </LucideProvider>
  )
}
