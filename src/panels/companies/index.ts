export { createTemplateFromDocument } from './documents/templates/createTemplateFromDocument.ts'
