export type { CodeAdvisory } from './advisories/codeAdvisory.ts'
export { AdvisoryCard } from './pieces.tsx'
