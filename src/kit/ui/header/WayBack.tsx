import { createContext, use, useLayoutEffect } from 'react'
import { useStableCallback } from '../../data/useStableCallback.ts'
import type { ToolPanelHeaderProps } from './ToolPanelHeader.tsx'

export type HeadOfRecord = Required<
  Pick<ToolPanelHeaderProps, 'backLabel' | 'onBack' | 'backDisabled'>
>

/** Adds a back link at the top of the surrounding `PanelFrame`. */
export const WayBackContext = createContext<(head: HeadOfRecord | null) => void>(() => {})

interface WayBackProps {
  /** For example, "Back to programs". */
  label: string
  onBack: () => void
  disabled?: boolean
}

/**
 * For a record that only a part of the panel knows about. The back link is still at the top of the
 * panel, and replaces the panel's own.
 */
export function WayBack({ label, onBack, disabled = false }: WayBackProps) {
  const put = use(WayBackContext)
  const goBack = useStableCallback(onBack)
  useLayoutEffect(() => {
    put({ backLabel: label, onBack: goBack, backDisabled: disabled })
    return () => put(null)
  }, [put, label, goBack, disabled])
  return null
}
