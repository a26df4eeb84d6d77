import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { CUSTOMERS } from '../../company/company.ts'
import companyTemplates from './documentTemplates.ts'

const skills: Skill[] = [
  {
    example: 'Make an estimate for Joan Milton',
    hears:
      /^(?:make|create|write|prepare)(?: me)?(?: an?| another)?(?: new)? (estimate|quote|invoice|contract) for (.+)$/i,
    answer({ world }, type = '', name = '') {
      const { templates, generate } = world.use(companyTemplates)
      const template = templates.all().find(({ doc_type }) => doc_type === type.toLowerCase())
      if (!template) return { text: `There is no template for that yet.` }
      const known = CUSTOMERS.find((customer) => customer.name.toLowerCase() === name.toLowerCase())
      const made = generate(template, {
        client_name: known?.name ?? name,
        client_address: known?.address ?? '',
        client_email: known?.email ?? '',
      })
      return {
        steps: ['Filling the template…'],
        text: `“${made.name}” is among your company’s documents, number ${made.doc_number}. Read it before you send it.`,
        events: [changed('company_documents', made.id)],
      }
    },
  },
]
export default skills
