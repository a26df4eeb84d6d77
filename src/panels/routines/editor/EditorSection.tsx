import type { ReactNode } from 'react'
import { FieldGroup, Hint, Section } from '../../../kit/ui/index.ts'
import type { EditedRoutine } from './createEditedRoutine.ts'

/** What every part of the editor gets. */
export interface EditorPartProps {
  edited: EditedRoutine
  /** What the assistant is called. */
  personaName: string
}

interface EditorSectionProps {
  title: string
  /** Also on phones, where the others are folded at first. */
  initiallyOpen?: boolean
  /** What is chosen there, for as long as it is folded. */
  hint?: ReactNode
  children: ReactNode
}

/** In the place of what a comparison gets only once it is there. */
export const SetLater = (props: { label: string; hideLabel?: boolean }) => (
  <FieldGroup {...props}>
    <Hint>You can set this after the routine is created.</Hint>
  </FieldGroup>
)

export const EditorSection = (props: EditorSectionProps) => (
  <Section family="auto" folds="phone" className="qv-routine-section" {...props} />
)
