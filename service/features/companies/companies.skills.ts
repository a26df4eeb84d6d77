import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import companies from './companies.ts'

const skills: Skill[] = [
  {
    example: 'Add a product: ridge vent, $48',
    hears:
      /^(?:add|create|new)(?: an?| another)?(?: new)? product\b[:,]? (.+?)(?:,| for| at)? \$ ?(\d+(?:\.\d+)?)(?: (?:a|per|an) (\w+))?$/i,
    answer({ world }, name = '', price = '', unit = '') {
      const capital = name.replace(/^./, (first) => first.toUpperCase())
      const product = world
        .use(companies)
        .products.add({ name: capital, price: Number(price), unit })
      return {
        steps: ['Adding a product…'],
        text: `“${product.name}” is in your price book for $${product.price}.`,
        events: [changed('companies', product.id)],
      }
    },
  },
]
export default skills
