export { hearResults } from './results.ts'
