import { Anvil } from 'lucide-react'

export const WorkbenchIcon = () => (
  <Anvil size={21} strokeWidth={1.8} fill="currentColor" aria-hidden="true" />
)
