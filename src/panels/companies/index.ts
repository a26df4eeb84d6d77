export { importTemplate } from './documents/templates/templates.ts'
