import type { ReactNode } from 'react'
import { FieldGroup, Hint, Section } from '../../../kit/ui/index.ts'
import type { EditedRoutine } from './createEditedRoutine.ts'

/** Props of every section of the editor. */
export interface EditorPartProps {
  edited: EditedRoutine
  /** Name of the assistant. */
  personaName: string
}

interface EditorSectionProps {
  title: string
  /** Starts expanded on phones, too, where other sections start collapsed. */
  initiallyOpen?: boolean
  /** A few words after the title, such as the number of steps. */
  hint?: ReactNode
  children: ReactNode
}

/** Replaces a setting that is only available after the routine has been created. */
export const AvailableAfterCreation = (props: { label: string; hideLabel?: boolean }) => (
  <FieldGroup {...props}>
    <Hint>You can set this after the routine is created.</Hint>
  </FieldGroup>
)

export const EditorSection = (props: EditorSectionProps) => (
  <Section family="auto" collapsible="phone" className="qv-routine-section" {...props} />
)
