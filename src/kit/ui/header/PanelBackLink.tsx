import { createContext, use, useLayoutEffect } from 'react'
import { useStableCallback } from '../../data/useStableCallback.ts'
import type { ToolPanelHeaderProps } from './ToolPanelHeader.tsx'

export type RecordHeader = Required<
  Pick<ToolPanelHeaderProps, 'backLabel' | 'onBack' | 'backDisabled'>
>

/** Function that sets the back link at the top of the surrounding `PanelFrame`. */
export const RecordHeaderContext = createContext<(head: RecordHeader | null) => void>(() => {})

interface PanelBackLinkProps {
  /** Text of the link, such as "Back to programs". */
  label: string
  onBack: () => void
  disabled?: boolean
}

/**
 * Replaces the back link at the top of the panel, for a record that is displayed by a component
 * inside the panel.
 */
export function PanelBackLink({ label, onBack, disabled = false }: PanelBackLinkProps) {
  const setRecordHeader = use(RecordHeaderContext)
  const goBack = useStableCallback(onBack)
  useLayoutEffect(() => {
    setRecordHeader({ backLabel: label, onBack: goBack, backDisabled: disabled })
    return () => setRecordHeader(null)
  }, [setRecordHeader, label, goBack, disabled])
  return null
}
