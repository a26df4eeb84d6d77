import { createContext, use, useLayoutEffect } from 'react'
import { useStableCallback } from '../../data/useStableCallback.ts'
import type { ToolPanelHeaderProps } from './ToolPanelHeader.tsx'

export type BackLink = Required<Pick<ToolPanelHeaderProps, 'backLabel' | 'onBack' | 'backDisabled'>>

/** Function that sets the back link at the top of the surrounding `PanelFrame`. */
export const SetBackLinkContext = createContext<(backLink: BackLink | null) => void>(() => {})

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
  const setBackLink = use(SetBackLinkContext)
  const goBack = useStableCallback(onBack)
  useLayoutEffect(() => {
    setBackLink({ backLabel: label, onBack: goBack, backDisabled: disabled })
    return () => setBackLink(null)
  }, [setBackLink, label, goBack, disabled])
  return null
}
