import type { ComponentType } from 'react'
import { lazyPart } from '../../kit/ui/index.ts'

/** The sections of an open design in their order, with what people read. */
export const DESIGN_SECTIONS = {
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

export type SectionName = keyof typeof DESIGN_SECTIONS

interface SectionDefinition {
  name: SectionName
  /** The section's own chunk. What it shows of the design it takes from `useDesign`. */
  load: () => Promise<{ default: ComponentType }>
}

export interface Section {
  name: SectionName
  Content: ComponentType
}

/**
 * Makes a section of the open design: `export const review = defineSection({ name: 'Review', load })`
 * in a `section.ts` anywhere in the studio, and nothing else there. It is found by itself.
 */
export const defineSection = ({ name, load }: SectionDefinition): Section => ({
  name,
  Content: lazyPart(load),
})
