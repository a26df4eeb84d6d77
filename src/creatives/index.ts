export { hearResults, results } from './results.ts'
