import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { calledSo, withOne } from '../../assistant/named.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalized } from '../../assistant/words.ts'
import session from '../app/session.ts'
import { writeTo } from '../chat/team.skills.ts'
import people from '../users/people.ts'
import projectNotes from './notes.ts'
import projects, { type Project } from './projects.ts'

const skills: Skill[] = [
  {
    example: 'Create a project: garage roof',
    pattern:
      /^(?:add|create|make|start|set up)(?: me)? an? (?:new )?project\b[:,]?(?: for| called)? (.+)$/i,
    answer(turn, name = '') {
      const { id, project_name } = turn.world
        .use(projects)
        .create({ project_name: capitalized(name) })
      return {
        steps: ['Setting up the project…'],
        text: `“${project_name}” is in your projects. Add its people and dates there.`,
        events: [openPanel(turn, 'projects'), changed('projects', id)],
      }
    },
  },
  {
    example: 'Add a note to Harbor Street roof: the gate is 7 ft wide',
    pattern: /^add a note to (?:the )?(?:project )?(.+?): (.+)$/i,
    answer: (turn, name = '', note = '') =>
      withProject(turn, name, (later, { id, project_name }) => {
        later.world.use(projectNotes).add({
          project_id: id,
          title: capitalized(note).slice(0, 80),
          note: capitalized(note),
          source_thread_id: later.threadId,
        })
        return {
          text: `The note was added to ${project_name}.`,
          events: [openPanel(later, 'projects'), changed('projects', id)],
        }
      }),
  },
  {
    example: 'Tell everyone on the project Harbor Street roof: the scaffold comes at seven',
    pattern:
      /^tell (?:everyone|everybody|all|the team) (?:on|in|of) (?:the )?(?:project )?(.+?): (.+)$/i,
    answer: (turn, name = '', text = '') =>
      withProject(turn, name, (later, { members }) => {
        const me = later.world.use(session).user.id
        const team = later.world
          .use(people)
          .team()
          .filter(({ id }) => id !== me && members.includes(id))
        return writeTo(later, team, capitalized(text))
      }),
  },
]
export default skills

function withProject(
  turn: Turn,
  name: string,
  act: (turn: Turn, project: Project) => Answer,
): Answer | null {
  const titleOf = (it: Project) => it.project_name
  const all = turn.world.use(projects).all()
  return withOne(turn, calledSo(all, name, titleOf), titleOf, act)
}
