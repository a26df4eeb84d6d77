import {
  DESIGN_SECTION_LABELS,
  type Section,
  type SectionName,
} from './defineDesignStudioSection.ts'

const registrations = import.meta.glob<Record<string, Section>>('../**/section.ts', { eager: true })
const sections = Object.values(registrations).flatMap((exported) => Object.values(exported))

/** The sections of an open design that are defined in a `section.ts`, in the order of the tabs. */
export const SECTIONS: readonly Section[] = (
  Object.keys(DESIGN_SECTION_LABELS) as SectionName[]
).flatMap((name) => sections.filter((section) => section.name === name))
