export { documentReviewLibrary } from './library/panel.ts'
