/*
 * Answers questions about who works at the company by listing the active users who aren't clients,
 * with their roles.
 */
import type { Skill } from '../../assistant/skills.ts'
import { ACCOUNT } from '../../company/company.ts'
import people from './people.ts'

const skills: Skill[] = [
  {
    example: 'Who works here?',
    pattern: /^who (?:works|is) (?:here|for (?:me|us)|(?:in|on) (?:the|my|our) (?:company|team))$/i,
    answer({ world }) {
      const team = world.use(people).getTeam()
      // Replaces the first underscore, so `super_admin` reads “super admin”.
      const lines = team.map(({ name, role }) => `- ${name}, ${role.replace('_', ' ')}`)
      return { text: `At ${ACCOUNT.name}:\n\n${lines.join('\n')}` }
    },
  },
]
export default skills
