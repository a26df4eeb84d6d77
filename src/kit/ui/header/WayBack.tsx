import { createContext, use, useLayoutEffect } from 'react'
import { useStableCallback } from '../../data/useStableCallback.ts'
import type { ToolPanelHeaderProps } from './ToolPanelHeader.tsx'

export type HeadOfRecord = Required<
  Pick<ToolPanelHeaderProps, 'backLabel' | 'onBack' | 'backDisabled'>
>

/** Puts a way back on top of the `PanelFrame` around. */
export const WayBackContext = createContext<(head: HeadOfRecord | null) => void>(() => {})

interface WayBackProps {
  /** "Back to programs" */
  label: string
  onBack: () => void
  disabled?: boolean
}

/**
 * For a record that only a part of the panel knows of: the way back stands on top of the panel all the
 * same, in the place of the panel's own.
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
