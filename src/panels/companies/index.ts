export { createTemplateFromDocument } from './documents/templates/templates.ts'
