import type { ReactNode } from 'react'
import { FieldGroup, HintText, Section } from '../../../kit/ui/index.ts'
import type { RoutineStore } from './createRoutineStore.ts'

/** Props that every section of the routine editor receives. */
export interface SharedEditorProps {
  routineStore: RoutineStore
  /** Name of the assistant. */
  personaName: string
}

interface EditorSectionProps {
  title: string
  /**
   * Whether the section also starts expanded on phones, where sections start collapsed by default.
   */
  initiallyOpen?: boolean
  /** Short text after the section's title, such as the number of steps. */
  hint?: ReactNode
  children: ReactNode
}

export const EditorSection = (props: EditorSectionProps) => (
  <Section toolGroup="auto" collapsible="phone" className="qv-routine-section" {...props} />
)

/**
 * Hint that is displayed in place of a setting while the user creates a comparison of documents.
 * The request that creates one doesn't include the setting, so it's only available afterwards.
 */
export const AvailableAfterCreation = (props: { label: string; hideLabel?: boolean }) => (
  <FieldGroup {...props}>
    <HintText>You can set this after you create the routine.</HintText>
  </FieldGroup>
)
