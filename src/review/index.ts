export { readAdvisory } from './advisories/readAdvisory.ts'
export { AdvisoryCard } from './pieces.tsx'
