export type { CodeAdvisory } from './advisories/codeAdvisory.ts'
export { readAdvisory } from './advisories/readAdvisory.ts'
export { AdvisoryCard } from './pieces.tsx'
