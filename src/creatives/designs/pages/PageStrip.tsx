import type { ReactNode } from 'react'

/** The canvas with the pages of the design below it. */
export function PageStrip({ children }: { children: ReactNode }) {
  return <section aria-label="Design canvas and pages">{children}</section>
}
