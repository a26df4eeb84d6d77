import type { ComponentType } from 'react'
import { lazySection } from '../../kit/ui/index.ts'

/** The sections of an open design with their labels, in the order of the tabs. */
export const DESIGN_SECTION_LABELS = {
  Design: 'Design',
  Animation: 'Animation',
  Prototype: 'Web & App Mockup',
  Review: 'Review',
  Compare: 'Compare',
  Assets: 'Assets',
  Brief: 'Brief',
  Notes: 'Notes',
  Connections: 'Connections',
  Versions: 'Versions',
} as const

export type SectionName = keyof typeof DESIGN_SECTION_LABELS

interface SectionDefinition {
  name: SectionName
  /**
   * Dynamically imports the section's component, which reads the open design with
   * `useOpenDesignState`.
   */
  load: () => Promise<{ default: ComponentType }>
}

export interface Section {
  name: SectionName
  Content: ComponentType
}

/**
 * Defines a section of the open design. It has to be the only export of a `section.ts`, which can
 * be in any folder of the studio and is found automatically.
 *
 *     export const review = defineDesignStudioSection({ name: 'Review', load })
 */
export const defineDesignStudioSection = ({ name, load }: SectionDefinition): Section => ({
  name,
  Content: lazySection(load),
})
