import { DESIGN_SECTIONS, type Section, type SectionName } from './defineSection.ts'

const registrations = import.meta.glob<Record<string, Section>>('../**/section.ts', { eager: true })
const found = Object.values(registrations).flatMap((exported) => Object.values(exported))

/** Those that there are, in their order. */
export const SECTIONS: readonly Section[] = (Object.keys(DESIGN_SECTIONS) as SectionName[]).flatMap(
  (name) => found.filter((section) => section.name === name),
)
